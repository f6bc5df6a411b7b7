// Queries about levels, for the map and the start popup.
#pragma once
#include <vector>

#include "leveldata/level_config.h"

namespace vantorel {

class TruckLevelConfigs {
public:
    /// Returns null if the level isn't on this device. An extra shift (sub-level 4) uses the definition of sub-level 3.
    static const LevelConfig* GetLevelData(int level, int subLevel);

    /// True if every sub-level of every level is won. It also stores the result.
    static bool CheckAllLevelCompletedStatus();
};

class ExtraShiftScript {
public:
    static bool CheckHardLevel(int level);
    /// True if the level offers an extra shift: a replay, after it is fully won, for more rewards.
    static bool CheckForExtraShift_New(int level);
    /// True if every sub-level of the truck is won, which unlocks its extra shifts.
    static bool TruckReadyForExtraShift(int truck);
};

}  // namespace vantorel
