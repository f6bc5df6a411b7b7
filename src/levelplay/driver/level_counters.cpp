/*
 * Keeps running sums of coins, dishes, likes, tips and served customers, and turns them into
 * payouts. The Add and Served methods change the sums, copy most of them to the level's progress
 * record if there is one, and raise events. The payout methods only read. Coins are doubled when
 * they are added, but tips and combo coins only when a payout is calculated, so the two must not
 * be mixed.
 */
#include "levelplay/driver/level_counters.h"

#include "core/diagnostics/debug_class.h"
#include "core/session/always_alive_script.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/combo_handler.h"

namespace vantorel {
namespace {

constexpr int CoinsForOne = 10;  // the coins for one dish or like, in levels that have those as their target

/// Adds to a count in the level's record. Until an extra chance is offered, it also adds to `withoutChance`.
void record(int LevelProgress::* count, int LevelProgress::* withoutChance, int amount, int amountWithoutChance) {
    const auto& chosen = *AlwaysAliveScript::instance;
    if (!chosen.CurrentLevelProgress) return;
    (*chosen.CurrentLevelProgress).*count += amount;
    // Once a second chance is open, this count stays frozen while the other one goes on.
    if (!chosen.IsSecondChanceOpen) (*chosen.CurrentLevelProgress).*withoutChance += amountWithoutChance;
}

int comboCoins() { return ComboHandler::instance ? ComboHandler::instance->TotalComboCoins : 0; }

}  // namespace

int LevelCounters::AddCoinsToPocket(int coins) {
    // With the booster, 30 coins become 60, and 30 of them are noted as extra. The record gets 60
    // in Coin but only 30 in FSC_Coin.
    int amount = TwoXBooster ? 2 * coins : coins;
    AchievedTargetValue += amount;
    extraCoinEarnedByTwoXBooster += amount - coins;
    record(&LevelProgress::Coin, &LevelProgress::FSC_Coin, amount, coins);
    levelEvents().raise({.kind = LevelEvent::Coins, .amount = amount, .doubled = TwoXBooster});
    changed.raise();
    return amount;
}

void LevelCounters::AddDishesToPocket(int dishes) {
    AchievedTargetValueDish += dishes;
    changed.raise();
}

void LevelCounters::AddLikesToPocket(int likes) {
    AchievedTargetValueLikes += likes;
    record(&LevelProgress::Like, &LevelProgress::FSC_Like, likes, likes);
    levelEvents().raise({.kind = LevelEvent::Like, .amount = likes});
    changed.raise();
}

void LevelCounters::AddTip(int coins, CustomerMaster& customer) {
    // Stored without doubling. The payout methods apply the booster later.
    earnedTips += coins;
    levelEvents().raise({.kind = LevelEvent::Tip, .amount = coins, .customer = &customer});
}

void LevelCounters::DishServed(const std::string& code, CustomerMaster& customer) {
    // This is separate from the target's dish count, which only AddDishesToPocket raises.
    totalDishServed++;
    record(&LevelProgress::Dish, &LevelProgress::FSC_Dish, 1, 1);
    levelEvents().raise({.kind = LevelEvent::DishServed, .dish = code, .customer = &customer});
}

void LevelCounters::CustomerServed(CustomerMaster& customer) {
    totalCustomerServed++;
    // The record gets the total itself, not an increase.
    if (const auto& progress = AlwaysAliveScript::instance->CurrentLevelProgress)
        progress->Customer = totalCustomerServed;
    levelEvents().raise({.kind = LevelEvent::CustomerServed, .customer = &customer});
}

int LevelCounters::GetCurrentAchievedValue() const {
    switch (targetKind) {
        case LevelTarget::COINS:
            return AchievedTargetValue;
        case LevelTarget::DISHES:
            return AchievedTargetValueDish;
        case LevelTarget::LIKES:
            return AchievedTargetValueLikes;
    }
    return 0;
}

int LevelCounters::AchievedTargetValueF() const {
    auto text = [](int coins) { return std::to_string(coins); };
    DebugClass::DebugNormalMessage("|=>| Coins: " + text(AchievedTargetValue) + " total | " +
                                   text(extraCoinEarnedByTwoXBooster) + " earn by 2x | " +
                                   text(AchievedTargetValueDish * CoinsForOne) + " dish | " +
                                   text(AchievedTargetValueLikes * CoinsForOne) + " like | " + text(earnedTips) +
                                   " total tips without 2x | " + text(comboCoins()) + " combo coins without 2x");
    // These coins were doubled on arrival, so the booster must not be applied again.
    if (targetKind == LevelTarget::COINS) return AchievedTargetValue;
    // Example with 8 dishes as the achieved value, 12 in tips, 5 combo coins and the booster: (12
    // + 5) * 2 + 8 * 10 = 114. Dishes and likes are not doubled.
    return (earnedTips + comboCoins()) * (TwoXBooster ? 2 : 1) + GetCurrentAchievedValue() * CoinsForOne;
}

int LevelCounters::GetTotalCoinsWithoutTwoX() const {
    if (targetKind == LevelTarget::COINS) return AchievedTargetValue - extraCoinEarnedByTwoXBooster;
    // The same example gives 12 + 5 + 80 = 97. Together with the 17 from
    // GetExtraCoinsEarnedByTwoX, that is the payout of 114.
    return earnedTips + comboCoins() + GetCurrentAchievedValue() * CoinsForOne;
}

int LevelCounters::GetExtraCoinsEarnedByTwoX() const {
    if (targetKind == LevelTarget::COINS) return extraCoinEarnedByTwoXBooster;
    return TwoXBooster ? earnedTips + comboCoins() : 0;
}

int LevelCounters::GetTotalCoinsAchievedAsPerTarget() const {
    // Unlike the payout, this adds combo coins in a level with a coin target: 200 coins and 5
    // combo coins with the booster give 210. In other levels it leaves out the combo coins and
    // earnedTips.
    return AchievedTargetValue + (targetKind == LevelTarget::COINS ? comboCoins() * (TwoXBooster ? 2 : 1)
                                                                   : GetCurrentAchievedValue() * CoinsForOne);
}

}  // namespace vantorel
