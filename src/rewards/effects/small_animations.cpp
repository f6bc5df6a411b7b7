/*
 * Drives three independent effects. The tile effect builds its grid once at the start and
 * afterwards shifts only the grid's parent. The turning effect works out a horizontal scale from
 * an angle at every update. The clapping effect is an endless routine, kept in a field so that it
 * can be stopped and replaced.
 */
#include "rewards/effects/small_animations.h"

#include <cmath>
#include <numbers>

#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "rewards/box/reward_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(RawImageAnimation)
DEFINE_COMPONENT(Rotate)
DEFINE_COMPONENT(SpineAnimationHelper)

void RawImageAnimation::onStart() {
    const Vec2 tile = imag->size, area = object().box().size();
    tiles_ = &object().add("Tiles");
    // One tile more than fits, because the first one moves out of view.
    const int columns = int(std::ceil(area.x / tile.x)) + 1, rows = int(std::ceil(area.y / tile.y)) + 1;
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            Object& copied = copy(*imag, *tiles_, "Tile");
            // Centres the grid on its parent: four columns sit at -1.5, -0.5, 0.5 and 1.5 tiles.
            copied.position = (Vec2{float(column), float(row)} - Vec2{float(columns - 1), float(rows - 1)} / 2) * tile;
            copied.setActive(true);
        }
}

void RawImageAnimation::onUpdate(float) {
    temp += moveSpeedForAxis * gameClock().realDelta;
    // Whole tiles are dropped, as the copies look alike: a movement of 2.25 tiles becomes a shift
    // of 0.25.
    tiles_->position = Vec2{std::fmod(temp.x, 1.f), std::fmod(temp.y, 1.f)} * imag->size;
}

void Rotate::onUpdate(float seconds) {
    constexpr float DegreesPerSecond = 100;
    angle = std::fmod(angle + DegreesPerSecond * seconds, 360.f);
    // At 60 degrees the width is half. Between 90 and 270 the cosine is negative, which mirrors
    // the object.
    object().scale.x = std::cos(angle * std::numbers::pi_v<float> / 180);
}

void SpineAnimationHelper::StartAnimation() {
    // The loop in clap() has no end of its own, so the old one is stopped first.
    clapping_.stop();
    clapping_ = clap();
}

void SpineAnimationHelper::onDisable() { SoundManager::StopGameplayAudio(RewardSounds::spineClapClip); }

Routine SpineAnimationHelper::clap() {
    constexpr int Claps = 2;
    for (;;) {
        for (int i = 0; i < Claps; i++) {
            CharacterSpine->playFrom(clapAnimation, 0);
            if (haveAudio) SoundManager::PlayGameplayAudios(RewardSounds::spineClapClip);
            co_await realSeconds(CharacterSpine->length(clapAnimation));
        }
        SoundManager::StopGameplayAudio(RewardSounds::spineClapClip);
        CharacterSpine->playFrom(IdleHappy, 0);
        co_await realSeconds(CharacterSpine->length(IdleHappy));
    }
}

}  // namespace vantorel
