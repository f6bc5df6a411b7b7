// Finds what lies under a finger. It takes the painter's place while the tree is drawn once more, so that what is on
// top for the eye is on top for the finger.
#pragma once
#include <vector>

#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

class TouchSearch final : public Painter {
public:
    struct Hit {
        Component* component;
        bool inCanvas;
        std::vector<Sorting> groups;  // from the outermost to its own place
        std::vector<size_t> places;   // of the groups and itself among their neighbours
    };

    explicit TouchSearch(Vec2 point) : point_(point) {}
    /// Everything touchable at the point of the world, the topmost first.
    static std::vector<Hit> at(Vec2 point);

    void addHitArea(Component&, const Transform&, const Box& part, bool inCanvas);

    void picture(const Picture&, const Transform&, const Box&, float, const Show&) override {}
    void box(const Transform&, const Box&, Colour) override {}
    void text(const TextBlock&, const Transform&, Vec2, Colour) override {}
    void triangles(const Picture*, std::span<const Corner>) override {}
    void sort(int layer, int order) override { sorting_ = {layer, order}; }
    void beginGroup(int layer, int order) override;
    void endGroup() override;
    void beginClip(const Transform&, const Box& area) override;
    void endClip() override { clips_.pop_back(); }

private:
    struct Group {
        Sorting inner, outer;
        size_t place;
    };
    Vec2 point_;
    Sorting sorting_;
    size_t count_ = 0;
    std::vector<Group> groups_;
    std::vector<bool> clips_;  // is the point inside?
    std::vector<Hit> hits_;
};

}  // namespace engine
