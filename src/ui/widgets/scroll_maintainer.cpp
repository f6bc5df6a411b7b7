/*
 * Fits a scroll area to its content between two limits, along one axis. The second component picks
 * the upper limit from the screen's shape and passes it to SetMaxSize, which runs the layout at
 * once.
 */
#include "ui/widgets/scroll_maintainer.h"

#include "engine/scene/game.h"
#include "engine/view/camera.h"

namespace vantorel {

DEFINE_COMPONENT(ScrollMaintainer)
DEFINE_COMPONENT(SetMaxHeightForScroll)

void ScrollMaintainer::SetMaxSize(float length) {
    Max_X_Size = length;
    UpdateScroll();
}

bool ScrollMaintainer::measure() {
    if (!scrollRect || !scrollRect->content || !ScrollParent) return false;
    const Object& content = *scrollRect->content;
    float Vec2::* along = IsSetY ? &Vec2::y : &Vec2::x;
    float length = content.box().size().*along + (IsSetY ? OffsetSpace : 0);
    // Decided before clamping: with the defaults, a content height of 900 becomes 1054, so it
    // scrolls in an area of 999.
    scrollRect->interactable = length > Max_X_Size;
    length = length < Min_X_Size ? Min_X_Size : std::min(length, Max_X_Size);
    // Added after clamping, so the area may exceed the maximum by one gap.
    if (auto* layout = content.get<Layout>()) length += layout->gap.*along;
    float change = length - ScrollParent->box().size().*along;
    ScrollParent->size.*along += change;
    return std::abs(change) > .01f;
}

void SetMaxHeightForScroll::onEnable() {
    if (callOnSwitchOn) SetMaxValueInScrollmantainer();
}

void SetMaxHeightForScroll::SetMaxValueInScrollmantainer() {
    const Vec2 screen = state<View>().size;
    for (const DeviceTypeAndMaxSize& entry : premadeValues) {
        // On a 1080 by 1920 screen the ratio is about 1.78, so an entry of 2 is passed over and
        // one of 1.6 applies. If none fits, the old limit stays.
        if (entry.aspectRatioToCompare > screen.y / screen.x) continue;
        currentType = entry.type;
        scrollMaintainer->SetMaxSize(entry.valueToSet);
        return;
    }
}

}  // namespace vantorel
