/*
 * Plays a squash, a stretch and a return to normal size on a button. A press found in onUpdate or
 * a click registered in onWake leads to DirectPlayClickEffect, which restarts the tween and plays
 * the sound. The tween just counts seconds, and scaleAt turns them into a scale.
 */
#include "ui/effects/new_button_click_effect_script.h"

#include "engine/motion/ease.h"
#include "engine/ui/button.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(NewButtonClickEffectScript)

namespace {

struct Shape {
    Vec2 first, second;
    float seconds, backSeconds;
};
constexpr Shape Shapes[] = {{{1.1f, .85f}, {.85f, 1.2f}, .16f, .15f},
                            {{.8f, .8f}, {1.1f, 1.1f}, .15f, .15f},
                            {{1.25f, .85f}, {.85f, 1.05f}, .17f, .2f},
                            {{.85f, 1.1f}, {1.2f, .85f}, .16f, .15f}};

}  // namespace

// Blends three parts in a chain, where a part adds nothing before its start and stays complete
// after its end. ClickEffect1 reaches (1.1, .85) at .16 seconds, (.85, 1.2) at .32 and (1, 1) at
// .47.
Vec2 NewButtonClickEffectScript::scaleAt(ClickEffectType type, float seconds) {
    const Shape& shape = Shapes[size_t(type)];
    const auto part = [seconds](float start, float length) {
        return eased(Ease::OutQuad, clamp01((seconds - start) / length));
    };
    const Vec2 squashed = lerp(Vec2{1, 1}, shape.first, part(0, shape.seconds));
    const Vec2 stretched = lerp(squashed, shape.second, part(shape.seconds, shape.seconds));
    return lerp(stretched, Vec2{1, 1}, part(2 * shape.seconds, shape.backSeconds));
}

void NewButtonClickEffectScript::onWake() {
    if (!AnimatableObject) AnimatableObject = &object();
    auto* button = object().get<Button>();
    // Turns off the button's own squash, so that it doesn't play along with this one.
    if (button) button->squashes = false;
    if (button && ChoosenDetectType == DetectType::Click) button->click.add(*this, [this] { DirectPlayClickEffect(); });
}

void NewButtonClickEffectScript::onUpdate(float) {
    const auto* button = object().get<Button>();
    const bool isPressed = button && button->isPressed();
    if (isPressed && !wasPressed_ && ChoosenDetectType == DetectType::PointDown) DirectPlayClickEffect();
    // Remembered in each update, so that a finger held down for many frames plays the effect once.
    wasPressed_ = isPressed;
}

void NewButtonClickEffectScript::DirectPlayClickEffect() {
    const Shape& shape = Shapes[size_t(ChoosenClickEffectType)];
    const float length = 2 * shape.seconds + shape.backSeconds;
    moving_.kill();
    // Runs from 0 to length in length seconds and without easing, so the value is the elapsed
    // time. scaleAt does the easing for each part.
    moving_ = change(*AnimatableObject, 0, length, length,
                     [this](float seconds) { AnimatableObject->scale = scaleAt(ChoosenClickEffectType, seconds); })
                  .of(*this)
                  .ease(Ease::Linear)
                  .realTime();
    const bool isCommon = SoundType == Sound::CommonTap || SoundType == Sound::LevelSelectionTap;
    SoundManager::PlayGameplayAudios(isCommon ? SoundManager::CommonTap : SoundManager::BoosterTap);
}

}  // namespace vantorel
