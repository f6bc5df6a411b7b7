// The build-up event's unlock table, a record of its pack: from which level on each kitchen item is there and upgraded.
#pragma once
#include <string>
#include <vector>

#include "core/progress/game_data_save.h"
#include "engine/data/describe.h"
#include "events/solo/build_up/buildup_event_static_variables.h"

namespace vantorel {

struct BuildupEventTruckDataScriptable {
    /// The fields count the event's levels from 1.
    struct ItemUpgrades {
        std::string ItemID;
        int UnlockAtLevel = 1;
        int UnlockSecond = 1;  // the first level with upgrade level 1
        int UnlockThird = 1;   // the first level with upgrade level 2, even if UnlockSecond is later
        RECORD(ItemUpgrades, ItemID, UnlockAtLevel, UnlockSecond, UnlockThird)
    };

    int startingGameLevel = 0;  // the event's level n has the definition of level startingGameLevel + n
    std::vector<ItemUpgrades> Upgrades;
    RECORD(BuildupEventTruckDataScriptable, startingGameLevel, Upgrades)

    /// Returns null while the pack is not on the device.
    static const BuildupEventTruckDataScriptable* Load();

    UpgradeData GetBuildEventTruckUpgradeData(int level = BuildupEventStaticVariables::GetCurrentLevel()) const;
    bool isUnlocked(const std::string& ItemID, int level = BuildupEventStaticVariables::GetCurrentLevel()) const;
};

}  // namespace vantorel
