/*
 * Applies a target's position or size plus an offset. The two layout hooks do nothing without a
 * target and return whether the result moved by more than a hundredth of a unit.
 */
#include "ui/widgets/followers.h"

namespace vantorel {

DEFINE_COMPONENT(ContentFollower)
DEFINE_COMPONENT(ContentSizeFollower)
DEFINE_COMPONENT(ContentHeightSetter)

namespace {
// The lower limit is tested first: {100, 300} turns 80 into 100 and 500 into 300, while {100, 0}
// leaves 500 as it is.
float within(float length, Vec2 limits) {
    if (length < limits.x) return limits.x;
    return limits.y > 0 ? std::min(length, limits.y) : length;
}
}  // namespace

bool ContentFollower::arrange() {
    if (!targetRectTransform) return false;
    Vec2 before = object().position;
    if (followerType == FollowerType::ANCHORED_POSITION_FOLLOWER)
        object().position = targetRectTransform->position + offset;
    else
        object().setWorldPosition(targetRectTransform->worldPosition() + offset);
    return (object().position - before).length() > .01f;
}

bool ContentSizeFollower::measure() {
    if (!targetRectTransform) return false;
    Vec2 target = targetRectTransform->box().size(), now = object().box().size(), wanted = now;
    if (isChangeWidth) wanted.x = within(target.x + extraWidthToAdd, minMaxWidthClamp);
    if (isChangeHeight) wanted.y = within(target.y + extraHeightToAdd, minMaxHeightClamp);
    // Adds the difference instead of assigning the length, because an object's box need not equal
    // its `size`.
    object().size += wanted - now;
    return (wanted - now).length() > .01f;
}

// Needs a target. The difference from the present box is added, so a second call with an unchanged
// target adds nothing.
void ContentHeightSetter::OnSetObjectHeight() {
    object().size.y += targetRectTransform->box().size().y + float(heightOffset) - object().box().size().y;
}

}  // namespace vantorel
