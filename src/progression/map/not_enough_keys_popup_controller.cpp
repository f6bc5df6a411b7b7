#include "progression/map/not_enough_keys_popup_controller.h"

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/find_latest_level.h"
#include "progression/map/key_storage_controller.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(NotEnoughKeysPopupController)

void NotEnoughKeysPopupController::OpenPopup(int truck) {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int keys = trucks.CurrentTruckLevelsEnd(truck - 1) - trucks.CurrentTruckStart(truck - 1);
    const MarkupValue number{"<color=#017ACB>" + std::to_string(keys) + "</color>"};
    InfoText->text = GetLocalizedString("You Need {0} Keys to unlock new levels", number);
    const bool isNext = truck - 1 == MyDB::GetIntData(DBKeys::LastTruckUnlocked);
    KeysText->text = isNext ? KeyStorageController::KeysOfLastTruck() : "0 / " + std::to_string(keys);
    TruckImg->picture = trucks.GetTruckTabSprite(truck);
    OpenPanel();
}

void NotEnoughKeysPopupController::FindKeyButtonClick() {
    CloseAction = [] { FindLatestLevel::GoToLatestExtraJobAvailable(true); };
    ClosePanel();
}

}  // namespace vantorel
