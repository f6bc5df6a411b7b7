/*
 * Shows what a customer pays as a sum on the counter and sends the coins to the board. Dishes
 * served in quick succession share one pile, which removes itself at the end of its animation.
 */
#include "levelplay/customers/payment.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/board_flights.h"

namespace vantorel {

DEFINE_COMPONENT(Payment)

namespace {

constexpr float AppearsAfter = .45f, FliesAfter = .9f;  // seconds from the serve

}  // namespace

void Payment::add(int coins) {
    coins_ += coins;
    sum->text = "+" + std::to_string(coins_);
}

void showCoins(const Object& customer, int coins) {
    constexpr float Rightmost = 9.25f;  // beyond it, the decoration on the counter hides the sum
    Vec2 place = customer.world()({2.1f, -1.36f});
    place.x = std::min(place.x, Rightmost);
    // Real time, like the sequence below, so that both agree even when game time stops.
    const double now = gameClock().realTime;
    flyCoinsToBoard(coins, place, FliesAfter, TweenMovement::MovementType::Path);

    Object& counter = CharacterSpawner::instance->object();
    // A pile takes further coins until .9 seconds after its first serve: one at .5 seconds joins
    // it, one at 1 second gets a new pile. The flight has already started above, so returning
    // early loses no coins.
    for (Payment* present : counter.allInChildren<Payment>())
        if (present->customer == &customer && now < present->time + FliesAfter) return present->add(coins);

    Object& pile = create("levelplay/payment", counter);
    auto& payment = pile.need<Payment>();
    payment.customer = &customer;
    payment.time = now;
    payment.add(coins);
    pile.setWorldPosition(place);
    pile.scale = {};
    // The pile grows from .45 to .7 seconds, shrinks from 1.4 to 1.6 and is then destroyed.
    Sequence(pile)
        .insert(AppearsAfter, scaleTo(pile, 1, .25f).ease(Ease::OutBack))
        .callAt(FliesAfter,
                [&pile] { pile.need("Coins").setActive(GameController::instance->targetKind != LevelTarget::COINS); })
        .insert(FliesAfter + .5f, scaleTo(pile, 0, .2f).ease(Ease::InBack))
        .call([&pile] { destroy(pile); })
        .realTime();
}

}  // namespace vantorel
