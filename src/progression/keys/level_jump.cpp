/*
 * Rewrites the stored progress so that a chosen level becomes the highest unlocked one. On the way
 * up, each level is won as far as its key, and the key list is emptied after a truck's last level.
 * On the way back, the list is rebuilt for the target's truck and the later levels are forgotten.
 * Both ways end by storing the reached level, and the import of an old save uses the same path.
 */
#include "progression/keys/level_jump.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/old_save.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/keys_of_active_truck.h"

namespace vantorel {
namespace {

// Saves one win per pass. With the key at sublevel 3, two passes just save and the third also
// collects it. If the key was collected before, the loop doesn't start.
void winUpToKey(int truck, int level) {
    auto& keys = state<KeysOfActiveTruck>();
    for (int subLevel = 1; subLevel <= TruckData::SubLevels && keys.IsKeyAvailableOnLevel(truck, level); subLevel++) {
        state<GameDataSave>().SaveLevel(level);
        if (!GameKeys::HasKeyLevel(level, subLevel)) continue;
        keys.CollectActiveKey(truck, level);
        const int collected = SPrefs::GetInt(DBKeys::BoxKeyCounter);
        // The counter runs across all trucks, so this counts a key once: for level 12, 11 becomes
        // 12, but 12 stays.
        if (collected < level) SPrefs::SetInt(DBKeys::BoxKeyCounter, collected + 1);
    }
}

/// Without the later levels' stars and keys gone too, the map would unlock the next truck at once.
void goBackTo(int level) {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int truck = trucks.GetCurrentTruckByTruckLevel(level);
    auto& keys = state<KeysOfActiveTruck>();
    keys.ResetKeysDB();
    // Levels before the target keep their keys. For a truck that starts after level 10, a jump to
    // 13 collects 11 and 12.
    for (int won = trucks.CurrentTruckStart(truck) + 1; won < level; won++) keys.CollectActiveKey(truck, won);
    SPrefs::SetInt(DBKeys::BoxKeyCounter, level - 1);
    state<GameDataSave>().forgetLevelsFrom(level);
}

}  // namespace

void storeReachedLevel(int level) {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int truck = trucks.GetCurrentTruckByTruckLevel(level);
    SPrefs::SetInt(DBKeys::TotalKeysToCollect, trucks.CurrentTruckLevelsEnd(truck));
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level);
    SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, level - 1);
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, truck);
    if (AlwaysAliveScript::instance) AlwaysAliveScript::instance->ChanceCurrentTruckIndex(truck);
}

void JumpToLevel(int level) {
    const auto& trucks = state<TrucksLevelMaintain>();
    level = std::min(level, trucks.CurrentTruckLevelsEnd(trucks.TruckLength()));
    if (level < highestLevelUnlocked()) goBackTo(level);
    for (int won = highestLevelUnlocked(); won < level; won++) {
        const int truck = trucks.GetCurrentTruckByTruckLevel(won);
        winUpToKey(truck, won);
        // The list holds one truck's keys, so it must be empty before the next truck's levels are
        // won.
        if (won == trucks.CurrentTruckLevelsEnd(truck)) state<KeysOfActiveTruck>().ResetKeysDB();
    }
    storeReachedLevel(level);
}

void SetupOldUserProgress() {
    constexpr int LastLevelNotImported = 5;
    const OldSave old = OldSave::read();
    // Level 5 is still skipped, and 6 is imported.
    if (old.highestLevel() <= LastLevelNotImported) return;
    MyDB::ResetDatabase(false);  // also deletes the old entries, so this happens only once
    JumpToLevel(old.highestLevel());
    for (const auto& [key, amount] : old.stocks()) SPrefs::SetInt(key, amount);
    // Reads the balances, so it must come after the old stocks are stored.
    for (const char* money : {DBKeys::GameTotalCoins, DBKeys::GameTotalDiamonds})
        OfflineDeductionForDB::DeductOffline(money, -SPrefs::GetInt(money));
}

}  // namespace vantorel
