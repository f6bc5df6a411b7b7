// What the map and the start panel ask about levels.
#pragma once
#include <vector>

#include "leveldata/level_config.h"

namespace vantorel {

class TruckLevelConfigs {
public:
    /// Extra shifts, which count as part 4, are played like part 3. Null when the level isn't on this device.
    static const LevelConfig* GetLevelData(int level, int subLevel);

    /// Every part of every level is won. Looks it up and remembers it.
    static bool CheckAllLevelCompletedStatus();
};

class ExtraShiftScript {
public:
    static bool CheckHardLevel(int level);
    /// Won completely, it can be played again for more.
    static bool CheckForExtraShift_New(int level);
    /// Every part of every level of the truck is won: its extra shifts open.
    static bool TruckReadyForExtraShift(int truck);
};

}  // namespace vantorel
