/*
 * Tweens the object along one axis between the position it had on waking and `targetDistance`,
 * which is a position and not an offset.
 */
#include "ui/widgets/slides.h"

namespace vantorel {

DEFINE_COMPONENT(TabTBLRHideShowAnimation)

void TabTBLRHideShowAnimation::SetTargetPos(Direction wanted, float distance) {
    direction = wanted;
    // A `distance` of 300 gives 300 for Up and Right, and -300 for Down and Left.
    targetDistance = wanted == Direction::Up || wanted == Direction::Right ? distance : -distance;
}

void TabTBLRHideShowAnimation::slide(float to, bool hide) {
    if (moving_.running()) return;
    hidden_ = hide;
    moving_ = upright() ? moveToY(object(), to, .2f) : moveToX(object(), to, .2f);
}

void TabTBLRHideShowAnimation::ShowTab() { slide(upright() ? defaultPos_.y : defaultPos_.x, false); }

void TabTBLRHideShowAnimation::ResetDefault() {
    moving_.kill();
    object().position = defaultPos_;
    hidden_ = false;
}

}  // namespace vantorel
