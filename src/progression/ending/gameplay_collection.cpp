/*
 * Turns the counters of a level into a flat list of goals and amounts. Coins, dishes and customers
 * are listed even at 0, while boosters and combos appear only if they occurred, and likes only if
 * they were the level's target.
 */
#include "progression/ending/gameplay_collection.h"

#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/serve_boosters.h"

namespace vantorel {

GameplayCollection GameplayCollection::of(const GameController& level) {
    using enum EventGoalTarget;
    GameplayCollection record;
    const auto add = [&](EventGoalTarget goal, int amount) { record.collections.push_back({goal, amount}); };
    // Keeps unused goals out of the list: with two 3X combos and no others, only ThreeXCombo is
    // added, with amount 2.
    const auto addIfAny = [&](EventGoalTarget goal, int amount) {
        if (amount > 0) add(goal, amount);
    };
    if (level.targetKind == LevelTarget::LIKES) add(LikeCollect, level.GetTotalLikeAchieved());
    add(CoinCollect, level.GetTotalCoinsAchievedAsPerTarget());
    add(EventGoalTarget::DishServed, level.GetDishServerd());
    addIfAny(DoubleCoin_BoosterUse, level.TwoXBooster);
    addIfAny(InstaCook_BoosterUse, level.InstaCookBooster);
    addIfAny(BurnProof_BoosterUse, level.NoBurnBooster);
    addIfAny(AutoServe_BoosterUse, level.AutoServeBooster);
    // Without an instance its boosters add no entries, the same as if none was used.
    if (const auto& boosters = ServeBoosters::instance) {
        addIfAny(Candy_BoosterUse, boosters->useOfCandyBooster);
        addIfAny(InstaServe_BoosterUse, boosters->useOfInstaServeBooster);
        addIfAny(MagicDish_BoosterUse, boosters->useOfMagicServeBooster);
    }
    add(EventGoalTarget::CustomerServed, level.GetCustomerServerd());
    if (const auto& combos = ComboHandler::instance) {
        addIfAny(ThreeXCombo, combos->total3XComboCreated);
        addIfAny(FourXCombo, combos->total4XComboCreated);
        addIfAny(FiveXCombo, combos->total5XComboCreated);
    }
    return record;
}

}  // namespace vantorel
