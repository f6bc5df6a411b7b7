#include "ui/loading/rising_bar.h"

#include <algorithm>

#include "engine/scene/frame_rate.h"
#include "engine/scene/game.h"
#include "ui/language/formats.h"

namespace vantorel {

DEFINE_COMPONENT(RisingBar)

void RisingBar::riseTo(float part) {
    target_ = clamp01(part);
    if (target_ < value_) set(target_);
}

void RisingBar::set(float part) {
    value_ = target_ = clamp01(part);
    show();
}

void RisingBar::onUpdate(float) {
    if (hasArrived()) return;
    keepFullFrameRate();                 // the player waits for it
    constexpr float longestStep = .03f;  // so that the bar doesn't jump after a slow frame
    value_ = std::min(target_, value_ + pace * std::min(gameClock().realDelta, longestStep));
    show();
}

void RisingBar::show() {
    if (percent) percent->text = shownPercent(int(value_ * 100) / 100.);
    Box track = object().box();
    if (fill) {
        float height = fill->box().size().y;  // the least width, because of the round ends
        fill->setActive(value_ > 0);
        fill->size.x = std::max(height, value_ * (track.size().x - 2 * fill->position.x));
    }
    if (rider) rider->position.x = value_ * track.size().x;
}

}  // namespace vantorel
