// The tutorial steps and start conditions of the map and the upgrades.
#pragma once
#include <string>

#include "ui/tutorial/button_step.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// Waits for a click on a level's button on the map.
class StepUILevelButtonClick : public StepUIButtonClick {
    COMPONENT_FROM(StepUILevelButtonClick, StepUIButtonClick, levelIndex)

    int levelIndex = 1;  // within the truck, from 1

protected:
    Routine play() override;
};

/// Recommends an item on the upgrade screen and waits for a click on its card. When the screen has no such item, the
/// step uses its own inputButton.
class StepUpgradeItemClick : public StepUIButtonClick {
    COMPONENT_FROM(StepUpgradeItemClick, StepUIButtonClick, ItemID)

    std::string ItemID;

protected:
    Routine play() override;
};

/// Offers an item beside the start popup, which must be open after `waitAtStart`, and waits for a click on its price.
class StepSideUpgradeItemClick : public StepUIButtonClick {
    COMPONENT_FROM(StepSideUpgradeItemClick, StepUIButtonClick, ItemID, wantToResetAtStart)

    std::string ItemID;
    bool wantToResetAtStart = false;  // shows the item already before the wait

protected:
    Routine play() override;
};

/// The base of the conditions that pass only while an item has never been upgraded.
class FirstUpgradeCondition : public BaseTutorialCondition {
    COMPONENT_FROM(FirstUpgradeCondition, BaseTutorialCondition, Upgrade_itemID, TruckID)

    std::string Upgrade_itemID;
    int TruckID = 0;

    bool IsConditionPassed() const override;
};

class UpgradeHintStartCondition : public FirstUpgradeCondition {
    COMPONENT_FROM(UpgradeHintStartCondition, FirstUpgradeCondition, LevelNo)

    int LevelNo = 0;  // it no longer passes once a later level is unlocked

    bool IsConditionPassed() const override;
};

class UpgradeTutorialCoinCondition : public FirstUpgradeCondition {
    COMPONENT_FROM(UpgradeTutorialCoinCondition, FirstUpgradeCondition, coin)

    int coin = 0;  // the player needs at least this many

    bool IsConditionPassed() const override;
};

}  // namespace vantorel
