/*
 * Draws a picture or a plain box in the object's rectangle, whole or cut by `amount`. draw() only
 * offers a hit area in the touch pass; otherwise it resolves the state set by show(), fits the
 * area and hands the options to the painter. wantedSize() reports the picture's natural size.
 */
#include "engine/ui/image.h"

#include "engine/view/canvas.h"

namespace engine {

DEFINE_COMPONENT(Image)

namespace {
Box fitted(const Box& area, Vec2 shape) {
    Vec2 size = area.size();
    // The tighter side decides: a square picture of 100 in an area of 200 by 100 gets scale 1 and
    // stays centred.
    float scale = std::min(size.x / shape.x, size.y / shape.y);
    return {area.centre() - shape * (scale / 2), area.centre() + shape * (scale / 2)};
}

/// Returns the filled part of a bar. It is never shorter than `least`, so that its round ends stay round.
Box cut(const Box& whole, float amount, bool upright, bool fromEnd, float least) {
    Box part = whole;
    float Vec2::* side = upright ? &Vec2::y : &Vec2::x;
    // With a length of 100 and `least` 20, an amount of .05 shows 20 and .5 shows 50, but never
    // more than the whole.
    float length = whole.size().*side, shown = std::min(length, std::max(length * amount, least));
    if (fromEnd)
        part.min.*side = whole.max.*side - shown;
    else
        part.max.*side = whole.min.*side + shown;
    return part;
}
}  // namespace

void Image::show(const std::string& state) {
    state_ = state;
    statedFrom_ = {};
}

Vec2 Image::wantedSize(float) {
    const Picture* shown = picture.get();
    return shown ? shown->size / pixelsPerUnit(object()) : Vec2{};
}

void Image::draw(Drawing& drawing) {
    if (drawing.touches) {
        if (touchable) drawing.addHitArea(*this, drawing.area);
        return;
    }
    Colour tint = drawing.tint * colour;
    float part = clamp01(amount);
    if (tint.a <= 0 || (fill != Fill::None && part == 0)) return;
    bool upright = fill == Fill::Vertical, bar = upright || fill == Fill::Horizontal;

    if (picture.empty()) {
        Box area = bar ? cut(drawing.area, part, upright, fromEnd, 0) : drawing.area;
        return drawing.painter.box(drawing.transform, area, tint);
    }
    // Looks the state up again only after `picture` has changed or show() has cleared statedFrom_.
    if (!state_.empty() && !(statedFrom_ == picture)) {
        statedFrom_ = picture;
        stated_ = picture.in(state_);
    }
    const Picture* shown = (state_.empty() ? picture : stated_).get();
    if (!shown) return;

    Box area = keepProportions ? fitted(drawing.area, shown->size) : drawing.area;
    PictureOptions how{.tint = tint, .grey = std::max(grey, drawing.grey)};
    if (fill == Fill::Round) how.wedge = part;
    // A sliced picture is drawn into a shorter area, at least as long as the bar is thick. Others
    // keep their area and cut how.part instead.
    if (bar && shown->sliced) {
        Vec2 size = area.size();
        area = cut(area, part, upright, fromEnd, upright ? size.x : size.y);
    } else if (bar) {
        how.part = cut(how.part, part, upright, fromEnd, 0);
    }
    drawing.painter.picture(*shown, drawing.transform, area, drawing.pixels, how);
}

}  // namespace engine
