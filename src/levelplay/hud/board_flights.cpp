/*
 * Turns an earning that the level has already counted into a picture that travels to the board.
 * Each flight first goes through prepare, which takes the amount out of the board's display, and
 * finishes in land, which puts the same amount back and destroys the picture. The two amounts must
 * match, or the board would stay wrong for the rest of the level.
 */
#include "levelplay/hud/board_flights.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/level_board.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {
namespace {

Vec2 boardIcon() { return TargetBoard::instance->icon->worldPosition(); }

/// Creates an invisible earning, which the board leaves out until it has landed.
Object& prepare(const PictureName& picture, int amount, Vec2 from) {
    TargetBoard::instance->holdBack(amount);
    Object& earning = create("levelplay/flying_earning", world().scene());
    earning.need<Sprite>().picture = picture;
    earning.setWorldPosition(from);
    earning.scale = {};
    return earning;
}

// Must be the last step of a flight, because the reference to the earning is no longer valid
// afterwards.
void land(Object& earning, int amount) {
    TargetBoard::instance->land(amount);
    destroy(earning);
}

}  // namespace

void flyCoinsToBoard(int coins, Vec2 from, float delay, TweenMovement::MovementType type) {
    if (GameController::instance->targetKind != LevelTarget::COINS) return;
    const bool inCurve = type == TweenMovement::MovementType::Path;
    const Vec2 way = boardIcon() - from;
    // The bend is a share of the way for each axis: a way of (2, 4) gives (.7, 2.2), one of (-2,
    // 4) gives (-.24, 2.8).
    const Vec2 bend = way * (way.x > 0 ? Vec2{.35f, .55f} : Vec2{.12f, .7f});  // clear of the rule's sign
    const int pieces = std::min(coins, inCurve ? 3 : 5);
    for (int i = 0; i < pieces; i++) {
        // The growing numerator spreads the remainder, so the shares add up to the whole: 7 coins
        // in 5 pieces give 1, 1, 1, 2 and 2. With 2 coins there are 2 pieces of 1, and with 0 the
        // loop doesn't run, so nothing is divided by zero.
        const int share = (coins + i) / pieces;
        const Vec2 aside{float(i) - float(pieces - 1) / 2, 0};
        const Vec2 middle = inCurve ? from + bend : from + aside * .4f + Vec2{0, .7f};
        // Prepared before the delay begins, so that the whole sum is held back at once and not
        // piece by piece.
        Object& coin = prepare("icon_coin", share, from);
        afterReal(coin, delay + .06f * float(i), [&coin, share, middle, type] {
            SoundManager::PlayGameplayAudios(SoundManager::COIN_ADD_SPARKLE);
            coin.scale = {1, 1};
            coin.need<TweenMovement>().InitializeMovements(boardIcon(), middle, type,
                                                           [&coin, share] { land(coin, share); });
        });
    }
}

void flyDishToBoard(const PictureName& picture, Vec2 from) {
    Object& dish = prepare(picture, 1, from);
    const Vec2 there = boardIcon();
    Sequence(dish)
        .wait(.6f)
        .append(scaleTo(dish, 1.8f, .15f))
        .call([&dish] { dish.need("Trail").setActive(true); })
        .append(moveAlong(dish, {from + (there - from) * Vec2{.2f, .75f}, there}, .45f).ease(Ease::InSine))
        .join(scaleTo(dish, 1.2f, .45f))
        .call([&dish] { land(dish, 1); })
        .realTime();
}

void flyLikeToBoard(Vec2 from) {
    Object& like = prepare("icon_like", 1, from);
    like.scale = {1, 1};
    Sequence(like)
        .append(scaleTo(like, 2, .3f).ease(Ease::OutBack))
        .call([&like] { like.need("Trail").setActive(true); })
        .append(jumpTo(like, boardIcon(), -2, .7f).ease(Ease::InSine))
        .join(scaleTo(like, 1, .7f).ease(Ease::InSine))
        .call([&like] { land(like, 1); })
        .realTime();
}

}  // namespace vantorel
