/*
 * Applies the three boosters to the customers at the counter. InstaServeBooster and MagicBooster
 * hand over dishes through the customer's own serve call, while CandyBooster leaves the dishes
 * alone and starts a routine that raises the patience frame by frame. Each booster checks play and
 * stock first, then looks for a customer it can help, and calls spend only after finding one, so a
 * tap that helps nobody costs nothing. The two serving boosters also share one tap lock.
 */
#include "levelplay/serving/serve_boosters.h"

#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "engine/scene/world.h"
#include "levelplay/boosters/booster_sounds.h"
#include "levelplay/customers/adjust_character_items.h"
#include "levelplay/customers/character_movement.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/booster_flights.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ServeBoosters)

void ServeBoosters::onWake() { firstWins(instance, *this); }

bool ServeBoosters::isPlayOn() const { return !gameClock().stopped() && !GameController::instance->IsGameCompleted; }

// Not a pure check, because an accepted tap locks both serving boosters for half a second of game
// time. A tap at 10.0 sets tapTime_ to 10.5, so one at 10.3 is refused without extending the lock,
// and one at 10.5 passes. The lock holds even if the accepted tap then finds no stock or no
// customer.
bool ServeBoosters::BoosterTapValidation() {
    double now = gameClock().time;
    if (!isPlayOn() || now < tapTime_) return false;
    tapTime_ = now + .5;
    return true;
}

// The caller passes a pointer to member, so one function can raise a different counter of the
// level record for each booster. Without a record only that count is skipped; the stock still
// drops and the event is still raised.
void ServeBoosters::spend(RewardType booster, int& uses, int LevelProgress::* counted) {
    MyDB::SaveRewardData(booster, -1);
    uses++;
    if (const auto& record = AlwaysAliveScript::instance->CurrentLevelProgress) (*record.*counted)++;
    levelEvents().raise({.kind = LevelEvent::BoosterUsed, .booster = booster});
}

void ServeBoosters::InstaServeBooster() {
    if (!BoosterTapValidation()) return;
    if (MyDB::GetRewardData(RewardType::InstaServe) < 1)
        return service<OutOfBooster>().OpenPanel(RewardType::InstaServe);
    CustomerMaster* customer = CustomerFoodServeHandle::instance->GetCustomerWithLowestFillAmount();
    if (!customer) return;

    SoundManager::PlayGameplayAudios(BoosterSounds::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    InstaServeMoveEffect(InstaServeOBJ->worldPosition(), customer->counterPlace());
    for (TotalCoinsForFood* dish : CustomerFoodServeHandle::missingItems(*customer)) {
        ComboHandler::instance->StartBooster();
        customer->serve(*dish, CustomerMaster::ServedBy::InstaServe);
    }
    spend(RewardType::InstaServe, useOfInstaServeBooster, &LevelProgress::B_InstaServe);
}

void ServeBoosters::MagicBooster() {
    if (!BoosterTapValidation()) return;
    if (MyDB::GetRewardData(RewardType::MagicBooster) < 1)
        return service<OutOfBooster>().OpenPanel(RewardType::MagicBooster);

    // Every five dishes count as one combo. A remainder of three or four is a combo too.
    constexpr int Full = 5, Least = 3;
    // The chain runs on from one customer to the next. With four dishes for the first and three
    // for the second, the fifth dish earns a prize and the remaining two earn nothing. An eighth
    // dish would leave three, which earn a second prize after the loop.
    int chain = 0;
    bool hasServed = false;
    // Walks a copy of the list, so a customer who leaves ActiveCustomers while being served can't
    // disturb the loop.
    for (const auto& customer : std::vector(CustomerFoodServeHandle::instance->ActiveCustomers)) {
        const auto dishes = CustomerFoodServeHandle::missingItems(*customer);
        if (dishes.empty()) continue;
        hasServed = true;
        ServeMagicBoosterParticle(MagicBoosterOBJ->worldPosition(), customer->counterPlace() + Vec2{2.9f, 0});
        // The dishes count as served at once, but the customer is sent away only when the
        // sparkle's flight time is over, and only if satisfied by then.
        after(*customer, MagicFlightSeconds, [customer] {
            if (customer->IsCustomerSatisfied) customer->object().need<CharacterMovement>().MoveToDestinationSpot();
        });
        for (TotalCoinsForFood* dish : dishes) {
            customer->serve(*dish, CustomerMaster::ServedBy::Magic);
            if (++chain < Full) continue;
            ComboHandler::instance->giveComboPrize(Full);
            chain = 0;
        }
    }
    if (!hasServed) return;
    if (chain >= Least) ComboHandler::instance->giveComboPrize(chain);
    SoundManager::PlayGameplayAudios(BoosterSounds::ALL_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    spend(RewardType::MagicBooster, useOfMagicServeBooster, &LevelProgress::B_MagicDish);
}

// Doesn't go through BoosterTapValidation, so it neither obeys nor sets the tap lock, and an empty
// stock ends it without opening a panel.
void ServeBoosters::CandyBooster() {
    if (!isPlayOn() || MyDB::GetRewardData(RewardType::CandyBooster) < 1) return;
    CustomerMaster* customer = nullptr;
    // The comparison is strict and starts at 1, so a customer with full patience is never chosen
    // and the first of two equals wins. Fill amounts of .6, .4 and .4 select the second customer.
    // Those whose candy is still working are passed over.
    for (const auto& each : CustomerFoodServeHandle::instance->ActiveCustomers)
        if (each->isActive() && !each->ApplyCandyBooster &&
            each->MyFillAmount < (customer ? customer->MyFillAmount : 1) &&
            !CustomerFoodServeHandle::missingItems(*each).empty())  // otherwise the customer is about to leave
            customer = each.get();
    if (!customer) return;

    SoundManager::PlayGameplayAudios(BoosterSounds::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    auto& bubble = customer->FoodItemContainer->need<Adjust_Character_Items>();
    CandyMoveToDestination(CandyStartPos->worldPosition(), bubble.CandyImage->worldPosition());
    refill(customer);
    spend(RewardType::CandyBooster, useOfCandyBooster, &LevelProgress::B_Candy);
}

/// Refills the patience while the candy flies.
Routine ServeBoosters::refill(Ref<CustomerMaster> customer) {
    // The bar gains its full length in one second of game time, so a customer at .4 is full again
    // after about .6 seconds.
    constexpr float RefillPerSecond = 1;
    customer->ApplyCandyBooster = true;
    while (customer && customer->ApplyCandyBooster && customer->isActive() && customer->MyFillAmount < 1) {
        customer->MyFillAmount = std::min(1.f, customer->MyFillAmount + RefillPerSecond * gameClock().delta);
        customer->FoodItemContainer->need<Adjust_Character_Items>().showPatience(customer->MyFillAmount, true);
        co_await nextFrame();
    }
    // If the flag was cleared elsewhere during the refill, the customer is left as it is.
    if (!customer || !customer->ApplyCandyBooster) co_return;
    customer->ApplyCandyBooster = false;
    // The flag is cleared before this check, so an inactive customer doesn't keep it and can be
    // given candy again later.
    if (!customer->isActive()) co_return;
    customer->ResetFillers();
    customer->show("Idle");
}

}  // namespace vantorel
