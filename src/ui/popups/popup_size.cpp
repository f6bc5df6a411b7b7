/*
 * Works out how far an open popup may be enlarged, and keeps that scale current. The reach of the
 * panel's content is compared with the room that the canvas leaves beside panels on the right.
 * PopupSizes collects popups through the shared PopupEvents and rescales those on the screen
 * whenever the free space changes.
 */
#include "ui/popups/popup_size.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/scene/game.h"
#include "engine/ui/scroll_view.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(PopupSizes)

namespace {

/// Widens `half` until it holds the object and what sticks out of it.
void include(const Object& object, Vec2 at, Vec2& half, int depth = 2) {
    const Box box = object.box();
    half.x = std::max({half.x, std::abs(at.x + box.min.x), std::abs(at.x + box.max.x)});
    half.y = std::max({half.y, std::abs(at.y + box.min.y), std::abs(at.y + box.max.y)});
    // Clipped content can't stick out, so the search ends there. By default it goes down to the
    // panel's grandchildren.
    if (depth == 0 || object.get<ScrollView>() || object.get<Clip>()) return;
    for (const Object* child : object.children())
        if (child->active()) include(*child, at + child->localPosition(), half, depth - 1);
}

/// Returns how far a panel has slid in from the right edge, such as that with more games.
float takenAtTheRight(const Object& layer) {
    float taken = 0;
    // The pivot tells how far such a panel is in: 400 wide with a pivot of .5, it takes 200.
    for (const Object* child : layer.children())
        if (child->active() && child->anchorMin.x == 1 && child->anchorMax.x == 1)
            taken = std::max(taken, child->size.x * child->pivot.x);
    return taken;
}

}  // namespace

float popupSize(const Object& panel) {
    constexpr float Most = 1.35f;
    constexpr Vec2 Used{.97f, .94f};  // of the canvas
    const Object* const layer = panel.parent();
    if (!layer) return 1;
    Vec2 half;
    include(panel, {}, half);
    if (half.x <= 0 || half.y <= 0) return 1;
    const Vec2 canvas = layer->box().size(), middle = panel.localPosition();
    const Vec2 room = canvas * Used * .5f - Vec2{std::abs(middle.x) + takenAtTheRight(*layer), std::abs(middle.y)};
    const float most = std::clamp(canvas.y / DesignedView.y, 1.f, Most);
    // Too little room gives 1, so a popup is never shrunk here. A canvas 1.2 times as high as the
    // design allows at most 1.2, and one 1.5 times as high only 1.35.
    return std::clamp(std::min(room.x / half.x, room.y / half.y), 1.f, most);
}

void PopupSizes::onWake() {
    auto& events = state<PopupEvents>();
    events.opened.listen(*this, [this](PopOpenCloseAnim& popup) { opened_.emplace_back(&popup); });
    events.closed.listen(*this, [this](const Ref<Object>& panel) {
        // Destroyed popups are dropped along with the closed one.
        std::erase_if(opened_, [&](const auto& popup) { return !popup || &popup->object() == panel.get(); });
    });
}

bool PopupSizes::arrange() {
    const Vec2 space = object().box().size() - Vec2{takenAtTheRight(object()), 0};
    // A panel sliding in at the right changes this space too, though the canvas stays the same.
    if (std::exchange(space_, space) == space) return false;
    for (const auto& popup : opened_)
        if (popup && popup->isPopupOn) popup->MyPanel->scale = Vec2{1, 1} * popupSize(*popup->MyPanel);
    return true;
}

}  // namespace vantorel
