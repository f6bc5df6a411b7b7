/*
 * Finds the sub-level that holds a level's key and reopens the progress of a player who had
 * finished all trucks when a further one appears. The progress lives in stored counters, which
 * CheckNewTruckAdded moves on together.
 */
#include "progression/keys/game_keys.h"

#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "leveldata/level_config.h"
#include "leveldata/trucks_level_maintain.h"
#include "leveldata/tuning/target_remote_config.h"
#include "progression/progress_keys.h"

namespace vantorel {

int GameKeys::keySubLevel(int level) {
    // A remote value wins over the level files, which then aren't loaded at all.
    if (const auto moved = TargetRemoteConfig::keySubLevel(level)) return *moved;
    // The lowest sub-level with a key wins; one whose config doesn't load is skipped.
    for (int subLevel = 1; subLevel <= TruckData::SubLevels; subLevel++)
        if (const LevelConfig* config = LevelConfig::Load(level, subLevel); config && config->Key) return subLevel;
    return 0;
}

bool GameKeys::IsAllTruckCompleted() { return SPrefs::GetInt(ProgressKeys::AllTruckCompleted) == 1; }
void GameKeys::SetAllTruckCompleted(bool completed) { SPrefs::SetInt(ProgressKeys::AllTruckCompleted, int(completed)); }

void GameKeys::CheckNewTruckAdded() {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int truck = SPrefs::GetInt(DBKeys::LastTruckUnlocked), keys = SPrefs::GetInt(DBKeys::BoxKeyCounter);
    // Goes on only if all trucks were completed, no key is outstanding and the last unlocked truck
    // exists by now.
    if (!IsAllTruckCompleted() || keys < SPrefs::GetInt(DBKeys::TotalKeysToCollect) || truck > trucks.TruckLength())
        return;
    // Clearing the flag makes later calls return above, so the counters are moved once.
    SetAllTruckCompleted(false);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, keys + 1);
    // Both counters run across all trucks. If the truck starts at 40 and ends at 80, the key
    // counter becomes 40 and the total 80.
    SPrefs::SetInt(DBKeys::TotalKeysToCollect, trucks.CurrentTruckLevelsEnd(truck));
    SPrefs::SetInt(DBKeys::BoxKeyCounter, trucks.CurrentTruckStart(truck));
}

}  // namespace vantorel
