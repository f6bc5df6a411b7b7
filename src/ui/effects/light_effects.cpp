/*
 * Drives three endless effects, each in its own way. The shine repeats a tween after a delay, and
 * the flicker fades back and forth between its first alpha and a random one. The colour cycle
 * either closes a share of the gap in each update or chains tweens from StartAnim, and both step
 * through the list with current_.
 */
#include "ui/effects/light_effects.h"

#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(ShineEffectScript)
DEFINE_COMPONENT(ColorAnimation)
DEFINE_COMPONENT(DoTweenAnimation)

void ShineEffectScript::onEnable() {
    after(*this, startDelay, [this] { DoShineMove(); });
}

void ShineEffectScript::DoShineMove() {
    // A second sweep would take the shine's place in mid-sweep as its start.
    if (!AnimateShineObject || sweeping_.running()) return;
    Object& shine = AnimateShineObject->object();
    sweeping_ = Sequence(shine).append(moveToLocal(shine, {200, shine.localPosition().y}, 2)).wait(1).endless();
}

void ColorAnimation::onUpdate(float) {
    if (colorsToAnimate.empty()) return;
    const float share = clamp01(colorLerpTime * gameClock().realDelta);
    image->colour = lerp(image->colour, colorsToAnimate.at(current_), share);
    // progress_ closes its gap by the same share as the colour, so it tells when 90% of the blend
    // is done. At a colorLerpTime of .1 that takes about 23 seconds.
    progress_ = lerp(progress_, 1.f, share);
    if (progress_ <= .9f) return;
    progress_ = 0;
    nextColour();
}

void ColorAnimation::StartAnim() {
    blending_.kill();
    blending_ = colourTo(*image, colorsToAnimate.at(current_), colorLerpTime)
                    .ease(Ease::OutSine)
                    .realTime()
                    .of(*this)
                    .then([this] {
                        nextColour();
                        StartAnim();
                    });
}

void DoTweenAnimation::onStart() {
    const float alpha = game().random.range(.5f, 1.f);
    fadeTo(*Light, alpha, game().random.range(.8f, 1.f)).yoyo().endless();
}

}  // namespace vantorel
