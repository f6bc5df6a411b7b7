/*
 * Fills the popup with a key count, a progress text and a truck's picture, then opens it. Both
 * public ways in end in open, which takes the truck to show apart from the truck whose keys are
 * counted.
 */
#include "progression/map/not_enough_keys_popup_controller.h"

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/find_latest_level.h"
#include "progression/map/key_storage_controller.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(NotEnoughKeysPopupController)

void NotEnoughKeysPopupController::OpenPopup(int truck) { open(truck, truck - 1); }

void NotEnoughKeysPopupController::openForBonusLevels() {
    const int last = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    open(last, last);
}

// OpenPopup(5) shows truck 5 but counts the keys of truck 4. For the bonus levels both are the
// last unlocked truck.
void NotEnoughKeysPopupController::open(int truck, int truckWithKeys) {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int keys = trucks.CurrentTruckLevelsEnd(truckWithKeys) - trucks.CurrentTruckStart(truckWithKeys);
    const MarkupValue number{"<color=#017ACB>" + std::to_string(keys) + "</color>", keys};
    InfoText->text = GetLocalizedString("You Need {0} Keys to unlock new levels", number);
    const bool isNext = truckWithKeys == SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    // Stored progress is shown just for the last unlocked truck. For another truck the text starts
    // from 0.
    KeysText->text = isNext ? KeyStorageController::keysTextOfLastTruck() : "0 / " + std::to_string(keys);
    TruckImg->picture = trucks.GetTruckTabSprite(truck);
    OpenPanel();
}

void NotEnoughKeysPopupController::FindKeyButtonClick() {
    // Set before ClosePanel, so that the action is in place when closing begins.
    CloseAction = [] { FindLatestLevel::GoToLatestExtraJobAvailable(true); };
    ClosePanel();
}

}  // namespace vantorel
