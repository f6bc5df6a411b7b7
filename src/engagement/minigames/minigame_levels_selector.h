// Level groups: other unlock levels for the mini-games. Nothing chooses a group yet, so group 0 stands.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// A list of numbers that a designer can paste as text, one in each line.
struct IntDataList {
    std::string parseData;
    std::vector<int> dataList;
    RECORD(IntDataList, parseData, dataList)

    /// Replaces dataList, and ignores everything but digits. Throws a DataError for a line without a number.
    void OnParseIntData();
    void PrintData() const;  // copies the numbers to the clipboard
};

/// A list of texts that a designer can paste, one in each line.
struct StringDataList {
    std::string dataStringToParse;
    std::vector<std::string> stringData;
    RECORD(StringDataList, dataStringToParse, stringData)

    void ParseStringData();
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
    static void SetCurrentSelectedLevelGroup(int);
    static bool MiniGameLevelGroupSelected();
    static void SetMiniGameLevelGroupSelected(bool);

    /// Returns -1 when the current group has no level for this number.
    int GetUnlockLevelOfMiniGame(int miniGameID) const;
};

}  // namespace vantorel
