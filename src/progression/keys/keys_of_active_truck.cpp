/*
 * Keeps the state of each key of one truck as a list of slots, stored as JSON. The list is loaded
 * on construction and again after a database reset, and each accepted change is written back at
 * once. Callers pass level numbers that run across all trucks; the slots are numbered from 1
 * within the truck and don't say which truck they belong to.
 */
#include "progression/keys/keys_of_active_truck.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/progress_keys.h"

namespace vantorel {
namespace {

// The truck's start is the level before its first one: with a start of 40, level 41 is number 1.
int numberInTruck(int truck, int level) { return level - state<TrucksLevelMaintain>().CurrentTruckStart(truck); }

}  // namespace

KeysOfActiveTruck::KeysOfActiveTruck() {
    LoadKeysData();
    MyDB::wasReset().listen(*this, [this] { LoadKeysData(); });
}

void KeysOfActiveTruck::LoadKeysData() {
    const std::string stored = SPrefs::GetString(ProgressKeys::KeysOfLevels);
    try {
        // An empty text and "null" both give an empty list, as unreadable JSON does below, and an
        // empty list is replaced by new slots.
        MyKeys = stored.empty() || stored == "null" ? std::vector<Slot>() : fromJson<std::vector<Slot>>(stored);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage("Keys of the truck: " + std::string(error.what()));
        MyKeys.clear();
    }
    if (MyKeys.empty()) ResetKeysDB();
}

void KeysOfActiveTruck::SaveKeysData() const {
    SPrefs::SetString(ProgressKeys::KeysOfLevels, toJson(MyKeys, Enums::AsNumbers));
}

void KeysOfActiveTruck::ResetKeysDB() {
    MyKeys.clear();
    // The number of slots is the same for every truck, however many levels it has.
    for (int level = 1; level <= MostLevelsOfATruck; level++) MyKeys.push_back({level, KeyState::NotCollected});
    SaveKeysData();
}

void KeysOfActiveTruck::set(int truck, int level, KeyState to) {
    const int number = numberInTruck(truck, level);
    // A truck or level out of range is ignored, and nothing is saved.
    if (truck > state<TrucksLevelMaintain>().TruckLength() || number < 1 || number > int(MyKeys.size())) return;
    MyKeys[size_t(number) - 1] = {number, to};
    SaveKeysData();
}

void KeysOfActiveTruck::ActivateLevelKeyOnLevelComplete(int truck, int level) { set(truck, level, KeyState::Active); }
void KeysOfActiveTruck::CollectActiveKey(int truck, int level) { set(truck, level, KeyState::Collected); }

std::optional<int> KeysOfActiveTruck::IsAnyKeyActiveThenGet() const {
    // Finds the first active key. The result is its number within the truck, so slot 0 gives 1,
    // not a level number.
    const auto active = std::ranges::find(MyKeys, KeyState::Active, &Slot::Item2);
    return active == MyKeys.end() ? std::nullopt : std::optional(int(active - MyKeys.begin()) + 1);
}

bool KeysOfActiveTruck::IsKeyAvailableOnLevel(int truck, int level) const {
    const int number = numberInTruck(truck, level);
    // An active key is still available; only a collected one isn't. A level outside the list
    // counts as available.
    return number < 1 || number > int(MyKeys.size()) || MyKeys[size_t(number) - 1].Item2 != KeyState::Collected;
}

}  // namespace vantorel
