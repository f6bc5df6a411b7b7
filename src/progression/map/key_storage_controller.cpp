#include "progression/map/key_storage_controller.h"

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/game.h"
#include "engine/world.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"

namespace vantorel {
namespace {

std::string count(int won, int all) { return std::to_string(won) + " / " + std::to_string(all); }

}  // namespace

std::string KeyStorageController::KeysOfLastTruck() {
    const int start = state<TrucksLevelMaintain>().CurrentTruckStart(MyDB::GetIntData(DBKeys::LastTruckUnlocked));
    return count(MyDB::GetIntData(DBKeys::BoxKeyCounter) - start, MyDB::GetIntData(DBKeys::TotalKeysToCollect) - start);
}

void KeyStorageController::onWake() {
    firstWins(instance, *this);
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] { SetKeysToText(); });
}

void KeyStorageController::SetKeysToText() {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int truck = LevelsInitializer::instance->currentTruck();
    const int all = trucks.CurrentTruckLevelsEnd(truck) - trucks.CurrentTruckStart(truck);
    const bool isLast = truck == MyDB::GetIntData(DBKeys::LastTruckUnlocked);
    CurrentKeyStorage->text = isLast ? KeysOfLastTruck() : count(all, all);
}

}  // namespace vantorel
