#include "ui/widgets/slides.h"

namespace vantorel {

DEFINE_COMPONENT(TabTBLRHideShowAnimation)
DEFINE_COMPONENT(SlideAnimation)

void TabTBLRHideShowAnimation::SetTargetPos(Direction wanted, float distance) {
    direction = wanted;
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

void SlideAnimation::PlaySlideAnimation(bool moveOut) {
    if (!object().activeInTree()) return;
    moving_.kill();
    bool upright = slideDirection == SlideDirection::up || slideDirection == SlideDirection::down;
    float away = slideDirection == SlideDirection::up || slideDirection == SlideDirection::right ? 1 : -1;
    float start = upright ? object().position.y : object().position.x;
    auto step = [&](float way, float seconds) {
        float to = start + way * away;
        return upright ? moveToY(object(), to, seconds) : moveToX(object(), to, seconds);
    };
    // To the left the run-up adds to the way instead of shortening it.
    float there = slideDistance + (slideDirection == SlideDirection::left ? repelDistance : -repelDistance);
    moving_ = moveOut ? Sequence(*this).append(step(-repelDistance, .1f)).append(step(there, .2f))
                      : Sequence(*this).append(step(-slideDistance, .2f)).append(step(-there, .1f));
}

}  // namespace vantorel
