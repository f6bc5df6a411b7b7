// The stored state of the build-up event: the next level, the moons in hand and the gifts collected.
//
//     SPrefs::transaction([&] {
//         BuildupEventStaticVariables::SetTotalMoons(BuildupEventStaticVariables::GetTotalMoons() - cost);
//         area.SaveStatus(1);
//     });
#pragma once
#include "core/store/save_key.h"
#include "engine/data/describe.h"

namespace vantorel {

/// Stored by name, see BuildupEventStaticVariables::SetEventStatus.
ENUM(ActiveStatus, No = 0, Yes = 1)

struct BuildupEventStaticVariables {
    SAVE_KEYS(IsCurretlyRunningBuildupEvent)
    SAVE_KEY_NAMED(totalLevelKey, "BuildUpEventLevel")
    SAVE_KEY_NAMED(totalMoonKey, "BuildUpEventStar")
    SAVE_KEY_NAMED(totalGiftCollected, "BuildUpEventGiftCollection")
    SAVE_KEYS(BuildUpEventAreas)      // the names of those that are built
    SAVE_KEYS(BuildUpEventLastTruck)  // the last truck that was unlocked when the event finished

    static constexpr const char* Pack = "buildevent";
    static constexpr const char* ResourcePathTruckUnlockData = "buildevent/truck_unlock_data";  // a record of the pack
    static constexpr const char* ResourcePathArea = "buildevent/area";  // a template of the pack

    static constexpr int Levels = 40;

    /// Also notes the player's trucks when the event has finished, because only a further one starts it again.
    static void SetEventStatus(ActiveStatus);
    static bool isRunning();
    static bool canStart();
    static bool hasFinishedElsewhere();  // on another device of the player

    static int GetCurrentLevel();  // the next level to play, from 1; Levels + 1 after the last win
    static void SetCurrentLevel(int level);
    static int GetTotalMoons();  // the moons in hand
    static void SetTotalMoons(int moons);
    static int UserLastCollectdGift();  // how many gifts were collected, from 0 to 4
    static void SetLastGiftCollectedScore(int gifts);
    /// Deletes the level, the moons, the gifts and the list of areas.
    static void ResetData();

    /// True from a won level until the street has shown its moon. It isn't stored.
    static bool& MoonCollectedOnLevelComplete();
};

}  // namespace vantorel
