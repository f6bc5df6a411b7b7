/*
 * Collects what can be touched by running the drawing pass with a painter that only keeps records.
 * Group, clip and sort calls maintain the current nesting, and addHitArea copies that nesting into
 * each hit it accepts. After both trees are drawn, at() orders the hits by those copies.
 */
#include "engine/view/touch_search.h"

#include <algorithm>

#include "engine/scene/world.h"

namespace engine {

void TouchSearch::beginGroup(int layer, int order) {
    // The group takes its number when it opens, so all its hits share one place at this level. The
    // sorting outside is kept for endGroup.
    groups_.push_back({{layer, order}, sorting_, count_++});
    sorting_ = {};
}

void TouchSearch::endGroup() {
    sorting_ = groups_.back().outer;
    groups_.pop_back();
}

void TouchSearch::beginClip(const Transform& transform, const Box& area) { clips_.push_back({transform, area}); }

void TouchSearch::addHitArea(Component& component, const Transform& transform, const Box& part, bool inCanvas) {
    const Area area{transform, part};
    if (!isWanted(area) || !std::ranges::all_of(clips_, [&](const Area& clip) { return isWanted(clip); })) return;
    Hit hit{&component, inCanvas, area, clips_, {}, {}};
    for (const Group& group : groups_) {
        hit.groups.push_back(group.inner);
        hit.places.push_back(group.place);
    }
    hit.groups.push_back(sorting_);
    hit.places.push_back(count_++);
    hits_.push_back(std::move(hit));
}

std::vector<TouchSearch::Hit> TouchSearch::at(std::optional<Vec2> point) {
    TouchSearch search(point);
    Drawing drawing{.painter = search, .touches = &search};
    drawTree(world().scene(), drawing);
    drawTree(world().kept(), drawing);
    std::ranges::sort(search.hits_, [](const Hit& a, const Hit& b) {
        // The outermost difference decides. A hit with order 9 inside a group of order 1 comes
        // after an ungrouped hit of order 2 in the same layer, because 2 beats 1 at the first
        // level.
        for (size_t i = 0; i < std::min(a.groups.size(), b.groups.size()); i++) {
            auto key = [i](const Hit& hit) {
                return std::tuple(hit.groups[i].layer, hit.groups[i].order, hit.places[i]);
            };
            if (key(a) != key(b)) return key(a) > key(b);
        }
        return false;
    });
    return std::move(search.hits_);
}

}  // namespace engine
