/*
 * Plays the tutorial steps that point at a level button, an upgrade card or the offer beside the
 * start popup, and checks when upgrade tutorials may begin. The steps find their button at run
 * time, put it into inputButton and then wait for the click. The hint and coin conditions add
 * their own limit to the test of FirstUpgradeCondition.
 */
#include "progression/tutorial/map_steps.h"

#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_initializer.h"
#include "progression/start/new_level_panel.h"
#include "progression/upgrades/upgrade_controller.h"

namespace vantorel {

DEFINE_COMPONENT(StepUILevelButtonClick)
DEFINE_COMPONENT(StepUpgradeItemClick)
DEFINE_COMPONENT(StepSideUpgradeItemClick)
DEFINE_COMPONENT(FirstUpgradeCondition)
DEFINE_COMPONENT(UpgradeHintStartCondition)
DEFINE_COMPONENT(UpgradeTutorialCoinCondition)

Routine StepUILevelButtonClick::play() {
    LevelsInitializer& map = *LevelsInitializer::instance;
    // levelIndex starts at 1, so a truck start of 40 gives level 41 for the first button.
    const int level = state<TrucksLevelMaintain>().CurrentTruckStart(map.currentTruck()) + levelIndex;
    const MyLevelButtonNew* button = map.buttonOf(level);
    if (!button) throw DataError("the map has no level button " + std::to_string(levelIndex));
    map.JumpToLevel(level, waitAtStart);
    inputButton = &button->face->object();
    viewData.pointAt(inputButton);
    co_await StepUIButtonClick::play();
}

Routine StepUpgradeItemClick::play() {
    UpgradeController& screen = *UpgradeController::instance;
    if (UpgradeItemHandler* card = screen.GetUpgradeItemData(ItemID)) {
        screen.SetRecommendToItem(*card);
        inputButton = &card->object();
        viewData.pointAt(inputButton);
    }
    co_await StepUIButtonClick::play();
}

Routine StepSideUpgradeItemClick::play() {
    const Ref<UpgradeLevelPanelShortcut> shortcut = NewLevelPanel::instance->suggestion;
    const ItemMaster& item = UpgradeController::SetSideUpgradeForTutorial(ItemID);
    if (wantToResetAtStart) shortcut->SetUpgradeItem(item);
    co_await begin();
    // Set again after the wait, so that the tutorial's item is shown whatever the shortcut held
    // meanwhile.
    shortcut->SetUpgradeItem(item);
    shortcut->ShowPanelTutorial();
    co_await realSeconds(waitAtStart / 2);
    // A button that is already set is kept. Otherwise the shortcut's upgrade button becomes the
    // target.
    if (!inputButton.isSet()) inputButton = &shortcut->panel->upgradeButton->object();
    co_await waitForClick();
}

bool FirstUpgradeCondition::IsConditionPassed() const {
    const UpgradeData* upgrades = state<GameDataSave>().GetUpgradeData(TruckID);
    // A truck without saved upgrade data fails the condition, instead of counting as never
    // upgraded.
    return upgrades && upgrades->GetUpgradeStatus(Upgrade_itemID) == 0;
}

bool UpgradeHintStartCondition::IsConditionPassed() const {
    // A LevelNo of 5 passes while the highest unlocked level is 5 or lower, and fails from 6 on.
    return LevelNo >= highestLevelUnlocked() && FirstUpgradeCondition::IsConditionPassed();
}

bool UpgradeTutorialCoinCondition::IsConditionPassed() const {
    return SPrefs::GetInt(DBKeys::GameTotalCoins) >= coin && FirstUpgradeCondition::IsConditionPassed();
}

}  // namespace vantorel
