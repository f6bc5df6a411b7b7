/*
 * Launches one flying icon per item and calls back when the last is done. GoToPosition hands over
 * to a routine that starts the flights a second of game time apart; each flight then runs by
 * itself in real time, pops up, jumps to its target and makes the target react. While the clock
 * runs normally, three items start at 0, 1 and 2 s, and the last lands at about 2.9 s.
 */
#include "levelplay/boosters/booster_play_area_move_animation.h"

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "levelplay/boosters/booster_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterPlayAreaMoveAnimation)

void BoosterPlayAreaMoveAnimation::onWake() { firstWins(instance, *this); }

void BoosterPlayAreaMoveAnimation::GoToPosition(std::function<void()> end,
                                                const std::vector<MoveItemDataFormat>& items) {
    fly(items, std::move(end));
}

// Both parameters are taken by value, since the routine can outlive the arguments of GoToPosition.
Routine BoosterPlayAreaMoveAnimation::fly(std::vector<MoveItemDataFormat> items, std::function<void()> end) {
    constexpr float delayBetweenTwoBoosters = 1;
    Routine last;
    for (size_t i = 0; i < items.size(); i++) {
        if (i > 0) co_await seconds(delayBetweenTwoBoosters);
        last = fly(items[i]);
    }
    co_await last;
    if (end) end();
}

Routine BoosterPlayAreaMoveAnimation::fly(MoveItemDataFormat item) {
    constexpr float spawnUpScale = .9f, spawnUpScaleTime = .4f, downScale = .5f, JumpSeconds = .5f;
    Object& icon = create("levelplay/flying_icon", object());
    icon.need<Image>().picture = item.moveItemImage;
    icon.need("Amount").need<Text>().text = item.text;
    icon.scale = {};
    co_await scaleTo(icon, spawnUpScale, spawnUpScaleTime).ease(Ease::OutBack).realTime();
    if (item.targetPosition) {
        scaleTo(icon, downScale, JumpSeconds).ease(Ease::InSine).realTime();
        co_await jumpTo(icon, item.targetPosition->worldPosition(), -3, JumpSeconds).ease(Ease::InSine).realTime();
    }
    destroy(icon);
    // Without a target, the icon vanishes where it popped up, with no sparkle or landing effect.
    if (!item.targetPosition) co_return;
    Object& target = *item.targetPosition;
    SoundManager::PlayGameplayAudios(BoosterSounds::BOOSTER_IMAGE_SPARKLE);
    create("levelplay/landing", target);
    punch(target, target.scale, {.2f, .2f}, .4f, 3).realTime();
}

}  // namespace vantorel
