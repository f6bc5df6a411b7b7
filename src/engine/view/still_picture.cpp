/*
 * Renders an object tree once into an SVG picture instead of the window. stillPicture walks the
 * tree with drawTree, while a painter turns pictures and boxes into elements, collected by layer
 * and order; svg then joins them in that sequence, and the result goes to Bitmaps. Text, meshes
 * and clips add nothing here.
 */
#include "engine/view/still_picture.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/assets/bitmaps.h"
#include "engine/draw/raster.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"
#include "engine/view/draw_tree.h"

namespace engine {
namespace {

void replaceAll(std::string& text, std::string_view from, const std::string& to) {
    // Goes on after the inserted text, because that can contain the searched text and would be
    // found again forever.
    for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
}

/// Writes each call as an SVG element, in the coordinates of the final picture.
class StillPainter final : public Painter {
public:
    explicit StillPainter(const Box& area) : area_(area) {}

    void picture(const Picture& shown, const Transform& transform, const Box& area, float,
                 const PictureOptions& how) override {
        const std::string& svg = shown.source->svg;
        // Takes what lies between the opening tag and the last closing one, since the shapes go
        // into a new root element.
        const size_t begin = svg.find('>', svg.find("<svg")), end = svg.rfind("</svg>");
        if (begin == std::string::npos || end == std::string::npos) return;  // a PNG or JPEG file
        std::string shapes = svg.substr(begin + 1, end - begin - 1);
        // The gradients of two pictures may have the same name.
        const std::string own = "p" + std::to_string(count_++) + "_";
        // The ids and both kinds of reference need the same prefix, or the references would point
        // nowhere.
        replaceAll(shapes, "id=\"", "id=\"" + own);
        replaceAll(shapes, "url(#", "url(#" + own);
        replaceAll(shapes, "href=\"#", "href=\"#" + own);
        add(transform, area, shown.size, how.tint.a, shapes);
    }
    void box(const Transform& transform, const Box& area, Colour colour) override {
        std::array<char, 80> shape{};
        std::snprintf(shape.data(), shape.size(), "<rect width=\"1\" height=\"1\" fill=\"#%02X%02X%02X\"/>",
                      byte(colour.r), byte(colour.g), byte(colour.b));
        // The shape is a unit square, which add stretches to the area.
        add(transform, area, {1, 1}, colour.a, shape.data());
    }
    void text(const TextBlock&, const Transform&, Vec2, Colour) override {}
    void triangles(const Picture*, std::span<const MeshVertex>) override {}

    void sort(int layer, int order) override {
        if (groups_.empty()) sorting_ = {layer, order};  // a group keeps the order of its calls
    }
    void beginGroup(int layer, int order) override {
        // Each level saves the sorting, but only the outermost group sets one. Every endGroup
        // needs its beginGroup, because it takes the last entry.
        groups_.push_back(sorting_);
        if (groups_.size() == 1) sorting_ = {layer, order};
    }
    void endGroup() override {
        sorting_ = groups_.back();
        groups_.pop_back();
    }
    void beginClip(const Transform&, const Box&) override {}
    void endClip() override {}

    std::string svg(Vec2 size) {
        std::string all = "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 " + std::to_string(size.x) + " " +
                          std::to_string(size.y) + "\">";
        // The map runs through layers, then orders, and SVG paints later elements over earlier
        // ones.
        for (const auto& [order, elements] : elements_) all += elements;
        return all + "</svg>";
    }

private:
    // Adding .5 rounds to the nearest step: .5 gives 127.5 + .5 = 128.
    static int byte(float part) { return int(std::clamp(part, 0.f, 1.f) * 255 + .5f); }

    /// Stretches shapes of this size, with y down, into `area`, which has y up.
    void add(const Transform& transform, const Box& area, Vec2 size, float opacity, const std::string& shapes) {
        const Vec2 unit = area.size() / size;
        // Puts the top left corner of the shapes at the area's upper left and flips y. A picture
        // of 100x50 in an area of 2x1 gets a unit of .02.
        const Transform place = transform * Transform{{unit.x, 0}, {0, -unit.y}, {area.min.x, area.max.y}};
        const Vec2 corner = place.origin - Vec2{area_.min.x, area_.max.y};
        std::array<char, 200> group{};
        // The y parts are negated because SVG counts down from the top left. At 100 pixels per
        // unit, a corner 1 unit right of and .5 below that of the whole picture is written as 100
        // and 50.
        std::snprintf(group.data(), group.size(), "<g opacity=\"%.3f\" transform=\"matrix(%f %f %f %f %f %f)\">",
                      double(opacity), double(place.right.x * PixelsPerUnit), double(-place.right.y * PixelsPerUnit),
                      double(place.up.x * PixelsPerUnit), double(-place.up.y * PixelsPerUnit),
                      double(corner.x * PixelsPerUnit), double(-corner.y * PixelsPerUnit));
        elements_[{sorting_.layer, sorting_.order}] += group.data() + shapes + "</g>";
    }

    Box area_;
    Sorting sorting_;
    std::vector<Sorting> groups_;
    std::map<std::pair<int, int>, std::string> elements_;  // by layer and order
    int count_ = 0;                                        // of pictures
};

}  // namespace

PictureName stillPicture(Object& top, const Box& area) {
    StillPainter painter(area);
    // drawTree applies the object's own transform, so the context starts with its parent's.
    drawTree(top, {.painter = painter, .transform = top.parent() ? top.parent()->world() : Transform{}});
    const Vec2 size = area.size() * PixelsPerUnit;
    return state<Bitmaps>().addSvg(painter.svg(size), size);
}

}  // namespace engine
