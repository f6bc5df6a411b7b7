/*
 * Scales objects step by step: growth runs in fixed time steps, so its pace doesn't depend on the
 * frame rate, while shrinking takes one step per frame.
 */
#include "ui/effects/scale_effects.h"

#include "engine/base/clock.h"
#include "engine/motion/animator.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(ButtonScaleBig)
DEFINE_COMPONENT(ButtonScaleSmall)

void ButtonScaleBig::onWake() {
    object().scale = {};
    enableAnimator(false);
}

void ButtonScaleBig::onUpdate(float seconds) {
    constexpr Vec2 FullSize{1, 1};
    Vec2& scale = object().scale;
    for (owed_ += seconds; owed_ >= Clock::FixedStep; owed_ -= Clock::FixedStep) scale = lerp(scale, FullSize, .15f);
    // Each step leaves 85% of the gap, so the scale approaches 1 without a clear end. After about
    // 73 steps the rest is small enough to snap.
    if ((FullSize - scale).length() >= 1e-5f) return;
    scale = FullSize;
    enableAnimator(true);
    destroy(*this);
}

void ButtonScaleBig::enableAnimator(bool enable) {
    if (auto* animator = object().get<Animator>()) animator->setEnabled(enable);
}

void ButtonScaleSmall::onLateUpdate(float) {
    if (object().scale.x < 0) return destroy(object());
    object().scale -= {.05f, .05f};
}

}  // namespace vantorel
