// Finds levels that order a dish which the player can't have unlocked yet. `./test` checks all trucks.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

struct CheckUnlockDataMissMatch {
    struct MissMatchedItem {
        int level = 0, subLevel = 0;
        std::string foodID;  // the dish's code
        int unlockLevel = 0;
    };
    /// Takes the truck's menu and levels with their tuning, as far as that is loaded. The second and third sub-level
    /// may order a dish one level early.
    static std::vector<MissMatchedItem> allMissMatchedData(int truck);
};

}  // namespace vantorel
