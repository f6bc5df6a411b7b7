/*
 * Plays a short scale animation on a tap and runs onClicked before or after it. The button's click
 * leads to Play unless the finger was dragged, while a direct call of Play skips that check.
 */
#include "ui/effects/button_click_effect.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ButtonClickEffect)

void ButtonClickEffect::onWake() {
    if (!me) me = &object();
    if (auto* button = object().get<Button>())
        button->click.add(*this, [this] {
            if (!wasDragged()) Play();
        });
}

bool ButtonClickEffect::wasDragged() const {
    // Converts reference pixels to the view's scale: a difference of 10 at scale 2 allows 20.
    const float furthest = difference * viewTransform().right.length();
    return std::ranges::any_of(state<Input>().touches(), [&](const Touch& touch) {
        return touch.released && touch.holder.get() == object().get<Button>() &&
               (touch.position - touch.start).length() > furthest;
    });
}

void ButtonClickEffect::Play() {
    // Ignoring the tap also skips its onClicked.
    if (moving_.running() && !reanimateOnPress) return;
    moving_.kill();
    if (playSound) SoundManager::PlayGameplayAudios(SoundManager::LevelSelectionTap);
    moving_ = change(*this, 0, 1, speed, [this](float time) { size(time); }).ease(Ease::Linear).realTime();
    if (executeAfterAnimation)
        moving_.then([this] { click(); });
    else
        click();
}

void ButtonClickEffect::size(float time) {
    // With the default sizes, curve values of .6 and .4 give a scale of 1.1 by .9. Values outside
    // 0 to 1 are clamped to the two sizes.
    me->scale = {lerp(startSize.x, endSize.x, clamp01(xCurve(time))),
                 lerp(startSize.y, endSize.y, clamp01(yCurve(time)))};
}

void ButtonClickEffect::click() {
    auto* button = object().get<Button>();
    // Checked at the moment of running, since the button may have been disabled during the
    // animation.
    if (!execute || (button && !button->interactable)) return;
    // Runs a copy, because the action may change or destroy this component.
    Action now = onClicked;
    now();
}

void ButtonClickEffect::onDisable() {
    if (!moving_.running()) return;
    moving_.kill();
    // Jumps to the end of the curves, so the object doesn't stay squeezed.
    if (me) size(1);
}

}  // namespace vantorel
