/*
 * Plays a squash and stretch with a tap sound, either on a button's click or as soon as it is
 * pressed. Both ways lead to the same method, which other code can also call directly.
 */
#include "rewards/effects/new_button_click_effect_script.h"

#include "engine/ui/button.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(NewButtonClickEffectScript)

namespace {

struct Shape {
    Vec2 first, second;
    float seconds, backSeconds;
};
// The effect type's number is the index here, so the order must match the enum and each value
// needs a row.
constexpr Shape Shapes[] = {{{1.1f, .85f}, {.85f, 1.2f}, .16f, .15f},
                            {{.8f, .8f}, {1.1f, 1.1f}, .15f, .15f},
                            {{1.25f, .85f}, {.85f, 1.05f}, .17f, .2f},
                            {{.85f, 1.1f}, {1.2f, .85f}, .16f, .15f}};

}  // namespace

void NewButtonClickEffectScript::onWake() {
    if (!AnimatableObject) AnimatableObject = &object();
    auto* button = object().get<Button>();
    if (button && ChoosenDetectType == DetectType::Click) button->click.add(*this, [this] { DirectPlayClickEffect(); });
}

void NewButtonClickEffectScript::onUpdate(float) {
    const auto* button = object().get<Button>();
    const bool isPressed = button && button->isPressed();
    // Only the change from released to pressed counts, so holding the button plays the effect
    // once.
    if (isPressed && !wasPressed_ && ChoosenDetectType == DetectType::PointDown) DirectPlayClickEffect();
    wasPressed_ = isPressed;
}

void NewButtonClickEffectScript::DirectPlayClickEffect() {
    const Shape& shape = Shapes[size_t(ChoosenClickEffectType)];
    Object& moved = *AnimatableObject;
    // Stops a running effect, so that two sequences don't scale the same object at once.
    moving_.kill();
    // The first shape takes .16 + .16 + .15 = .47 seconds and, like the others, ends at scale 1.
    moving_ = Sequence(moved)
                  .append(scaleTo(moved, shape.first, shape.seconds))
                  .append(scaleTo(moved, shape.second, shape.seconds))
                  .append(scaleTo(moved, 1, shape.backSeconds))
                  .realTime();
    const bool isCommon = SoundType == Sound::CommonTap || SoundType == Sound::LevelSelectionTap;
    SoundManager::PlayGameplayAudios(isCommon ? SoundManager::CommonTap : SoundManager::BoosterTap);
}

}  // namespace vantorel
