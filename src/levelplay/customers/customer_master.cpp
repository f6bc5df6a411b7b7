/*
 * Runs one customer's visit from the order to the payment. CharacterMovement calls arrive at the
 * counter, which opens the bubble and starts the draining of patience in onUpdate. Each served
 * dish pays at once and refills the patience, until the last one completes the order; if the
 * patience runs out first, leaveUnserved takes over. The figure is reused, so onDisable resets the
 * visit's state.
 */
#include "levelplay/customers/customer_master.h"

#include <algorithm>

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "engine/motion/animator.h"
#include "engine/sprites/sprite.h"
#include "levelplay/customers/adjust_character_items.h"
#include "levelplay/customers/appreciation_handler.h"
#include "levelplay/customers/character_movement.h"
#include "levelplay/customers/payment.h"
#include "levelplay/customers/person.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/board_flights.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(CustomerMaster)

namespace {

constexpr int LevelsWithoutAnger = 5;

// Up to level 5 the patience still drains, and can cost the tip, but nobody looks sad, complains
// or leaves because of it.
bool customersCanGetAngry() { return AlwaysAliveScript::instance->ThiscurrentLevel > LevelsWithoutAnger; }

}  // namespace

// ---- the figure

Object& CustomerMaster::figure() const { return object().getInChildren<Person>(true)->object(); }

void CustomerMaster::show(const std::string& state) const { figure().need<Animator>().play(state); }

Vec2 CustomerMaster::counterPlace() const { return object().world()({0, -1.2f}); }

Adjust_Character_Items& CustomerMaster::bubble() const { return FoodItemContainer->need<Adjust_Character_Items>(); }

// ---- the order

void CustomerMaster::AddToMyOrder(const std::string& code, const PictureName& picture, int price) {
    bubble().add(code, picture, price);
}

std::vector<TotalCoinsForFood*> CustomerMaster::items() const { return bubble().items(); }

bool CustomerMaster::isDishInFlight() const { return std::ranges::any_of(items(), &TotalCoinsForFood::isClaimed); }

bool CustomerMaster::serve(TotalCoinsForFood& dish, ServedBy by) {
    // Stops a dish from being paid twice, and a completed order from being completed again.
    if (dish.isServed || IsCustomerSatisfied) return false;
    dish.claim();
    dish.isServed = true;
    IsInTutorial = false;
    // items() leaves out served dishes, so isServed has to be set before this line.
    IsCustomerSatisfied = items().empty();
    SoundManager::PlayGameplayAudios("serve");

    GameController& level = *GameController::instance;
    // Tip and like have different limits: if a player serves the last dish at a patience of .52,
    // the customer gives a like in a level that counts them, but no tip, which needs more than
    // .55.
    bool tips = IsCustomerSatisfied && (by == ServedBy::Magic || (by == ServedBy::Player && MyFillAmount > Calm));
    bool extraCoin = IsCustomerSatisfied && by == ServedBy::InstaServe && level.targetKind == LevelTarget::COINS;
    bool likes = IsCustomerSatisfied && MyFillAmount >= LikesFrom && level.targetKind == LevelTarget::LIKES;
    if (tips) level.AddTip(1, *this);
    // Each true flag counts as one coin, so a dish worth 10 with a tip adds 11. Tip and extra coin
    // exclude each other, because they need different values of `by`.
    int coins = level.AddCoinsToPocket(dish.TotalCoins + tips + extraCoin);
    level.DishServed(dish.code, *this);
    showCoins(object(), coins);
    if (level.targetKind == LevelTarget::DISHES) {
        level.AddDishesToPocket(1);
        flyDishToBoard(dish.object().need<Sprite>().picture, dish.object().worldPosition());
    }
    if (likes) {
        level.AddLikesToPocket(1);
        SoundManager::PlayGameplayAudios("like");
        Object& like = bubble().like->object();
        flyLikeToBoard(like.worldPosition());
        like.setActive(false);
    }

    bubble().ResetMyPositionAndScale(dish);
    if (!IsCustomerSatisfied) {
        ResetFillers();
        show("Wave");
        return true;
    }
    level.CustomerServed(*this);
    show("WhenAllItemServed");
    AppreciationHandler::Instance->SpawnAppreciation(bubble().above());
    // A customer served by magic stays at the counter, where the patience could otherwise go on
    // draining after the order is complete.
    IsRunUpdate = false;
    if (by != ServedBy::Magic) object().need<CharacterMovement>().MoveToDestinationSpot();
    return true;
}

// ---- patience

void CustomerMaster::arrive() {
    show(MyFillAmount < Calm ? "Sad" : "Idle");  // a tutorial may send impatient customers
    bubble().open();
    IsRunUpdate = true;
}

void CustomerMaster::ResetFillers() {
    MyFillAmount = 1;
    // Only a customer at the counter starts to drain; a refill in the queue leaves the draining
    // off.
    IsRunUpdate = isActive();
    bubble().showPatience(1);
}

void CustomerMaster::onUpdate(float seconds) {
    if (!IsRunUpdate || IsInTutorial || ApplyCandyBooster) return;
    bool wasAngry = MyFillAmount < Angry;
    // With the usual 24 seconds, a full bar falls below Calm after 10.8 seconds and below Angry
    // after 20.4. The clamp to exactly 0 is what the test for leaving relies on.
    MyFillAmount = CustomerWaitTime > 0 ? std::max(0.f, MyFillAmount - seconds / CustomerWaitTime) : 0;
    bubble().showPatience(MyFillAmount);
    if (!customersCanGetAngry()) return;
    // Comparing with the state before this step plays the sound once, when the limit is crossed,
    // and not in each frame.
    if (!wasAngry && MyFillAmount < Angry) SoundManager::PlayGameplayAudios("patience");
    if (MyFillAmount == 0)
        leaveUnserved();
    else if (MyFillAmount < Calm)
        show(MyFillAmount < Angry ? "Angry" : "Sad");
}

void CustomerMaster::leaveUnserved() {
    // The draining stays on, so onUpdate asks again in the next frame. If the dish arrives
    // meanwhile, serve refills the patience or completes the order.
    if (isDishInFlight()) return;
    IsRunUpdate = false;
    // While CanCustomerLeave is set, the customer is neither counted nor sent away here; the event
    // below is raised in both cases.
    if (!GameController::instance->CanCustomerLeave) {
        if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) record->CustomerLeave++;
        object().need<CharacterMovement>().MoveToDestinationSpot();
    }
    GameDelegates::RaiseOnCustomerLeave(this);
}

void CustomerMaster::clearOrder() { bubble().clear(); }

void CustomerMaster::onDisable() {
    clearOrder();
    // ResetFillers may turn IsRunUpdate on if the customer still has the counter's tag, so the
    // flags are cleared after it.
    ResetFillers();
    object().name = object().id();
    IsCustomerSatisfied = isForgiven = IsRunUpdate = IsInTutorial = ApplyCandyBooster = false;
}

}  // namespace vantorel
