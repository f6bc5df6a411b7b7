// The start conditions of the tutorials in a level.
#pragma once
#include <string>

#include "core/store/reward.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// Passes when the player owns the booster or, without isGreaterThanZero, when the stock is empty.
class BoosterHintStartCondition : public BaseTutorialCondition {
    COMPONENT_FROM(BoosterHintStartCondition, BaseTutorialCondition, boosterStorageKey, isGreaterThanZero)

    std::string boosterStorageKey;
    bool isGreaterThanZero = true;

    bool IsConditionPassed() const override;
};

/// Passes in the level that unlocks the booster, and in all later ones that don't ask for likes: the impatient
/// customers of a booster's tutorial give none.
class BoosterUnlockedCondition : public BaseTutorialCondition {
    COMPONENT_FROM(BoosterUnlockedCondition, BaseTutorialCondition, booster)

    RewardType booster = RewardType::InstaServe;

    bool IsConditionPassed() const override;
};

/// Passes unless the running level forbids the dustbin.
class FoodBurnTutorialCondition : public BaseTutorialCondition {
    COMPONENT_FROM(FoodBurnTutorialCondition, BaseTutorialCondition)

    bool IsConditionPassed() const override;
};

class GameplayLevelCondition : public BaseTutorialCondition {
    COMPONENT_FROM(GameplayLevelCondition, BaseTutorialCondition, currentLevel, subLevel)

    int currentLevel = 0, subLevel = 0;

    bool IsConditionPassed() const override;
};

class TruckTutorialCondition : public BaseTutorialCondition {
    COMPONENT_FROM(TruckTutorialCondition, BaseTutorialCondition, sublevel)

    int sublevel = 1;

    bool IsConditionPassed() const override;
};

}  // namespace vantorel
