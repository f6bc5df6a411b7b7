// The rules of the booster rush: a streak of won levels lends boosters to the player, at first one and at last three.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "leveldata/sheets/sheet_tables.h"
#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

/// The streak outlasts a window of the calendar. While the event isn't running, nothing changes it.
class BoosterRushEventStaticData {
public:
    static constexpr SelectBoosterKey TierBoosters[] = {SelectBoosterKey::NoBurnBoosterStorage,
                                                        SelectBoosterKey::InstaCookBoosterStorage,
                                                        SelectBoosterKey::AutoServeBoosterStorage};

    static bool IsBoosterRushUnlockedAndActive();

    // ---- the streak
    static int CurrentCounter();
    static void IncreaseCounter();  // up to the last target
    static void ResetCounter();
    /// Notes that a level is in progress. If it still is when the player arrives on the map, the streak is broken.
    static void SetGameplayStatus(bool);
    static bool IsGamplayRunning();

    // ---- what it lends
    static std::vector<int> targetValues();
    static bool CanApplyBooster(SelectBoosterKey);
    static bool IsLastTarget();
    static int BoostersRunTimeIndex();  // the highest tier reached; 0 below the first
    static int BoostersRunTime();       // in seconds
};

}  // namespace vantorel
