// Level groups: other unlock levels for the mini-games. Nothing chooses a group yet, so group 0 stands.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

struct IntDataList {
    std::vector<int> dataList;
    RECORD(IntDataList, dataList)
};

struct MiniGameLevelsSelector {
    static const MiniGameLevelsSelector& Instance();

    std::vector<IntDataList> levelsData;  // one for each group, in the order of the mini-games' numbers
    RECORD(MiniGameLevelsSelector, levelsData)

    /// The keys that are reserved for the group in the remote configuration.
    struct RemoteConfig {
        static constexpr const char* RemoteConfig_MiniGameLevelGroupID = "MiniGameLevelGroupID";
        static constexpr const char* RemoteConfig_MiniGameLevelGroupOverride = "MiniGameLevelGroupOverride";
    };

    static int CurrentSelectedLevelGroup();

    /// Returns -1 when the current group has no level for this number.
    int GetUnlockLevelOfMiniGame(int miniGameID) const;
};

}  // namespace vantorel
