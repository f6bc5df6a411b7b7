// The hit test. It acts as the painter for an extra pass over the tree, so touches follow the same order and
// clipping as drawing.
#pragma once
#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

class TouchSearch final : public Painter {
public:
    struct Area {
        Transform transform;
        Box part;
        bool contains(Vec2 point) const { return transform.area() != 0 && part.contains(transform.inverse(point)); }
    };
    struct Hit {
        Component* component;
        bool inCanvas;
        Area area;
        std::vector<Area> clips;      // it can be touched only inside all of them
        std::vector<Sorting> groups;  // the sorting of each enclosing group, outermost first, then its own
        std::vector<size_t> places;   // for each entry of `groups`, its number in tree order
    };

    explicit TouchSearch(std::optional<Vec2> point) : point_(point) {}
    /// Returns everything touchable at a point in the world, or anywhere, topmost first.
    static std::vector<Hit> at(std::optional<Vec2> point);

    void addHitArea(Component&, const Transform&, const Box& part, bool inCanvas);

    void picture(const Picture&, const Transform&, const Box&, float, const PictureOptions&) override {}
    void box(const Transform&, const Box&, Colour) override {}
    void text(const TextBlock&, const Transform&, Vec2, Colour) override {}
    void triangles(const Picture*, std::span<const MeshVertex>) override {}
    void sort(int layer, int order) override { sorting_ = {layer, order}; }
    void beginGroup(int layer, int order) override;
    void endGroup() override;
    void beginClip(const Transform&, const Box& area) override;
    void endClip() override { clips_.pop_back(); }

private:
    bool isWanted(const Area& area) const { return !point_ || area.contains(*point_); }

    struct Group {
        Sorting inner, outer;
        size_t place;
    };
    std::optional<Vec2> point_;
    Sorting sorting_;
    size_t count_ = 0;
    std::vector<Group> groups_;
    std::vector<Area> clips_;
    std::vector<Hit> hits_;
};

}  // namespace engine
