// Which trucks are downloaded, and the save keys of downloaded content.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct TruckDownloads {
    SAVE_KEYS(TruckUnlockMissMatchedSuffix, LocalKey_, ServerKey_, ForceFullyTruck_, BundleLevelDataKey,
              MaxLevelInBuild, OfflineCurrentTruckKey, OfflineAllTrucksKey, MyUserGroupId)

    static constexpr int TrucksAvailableInLocal = 5;  // later trucks are downloaded
    /// This version of the game downloads the content of every truck again.
    static constexpr const char* ForceFullyTruckUpdateVersion = "1.7.1";

    /// False while this version still has to download the truck again.
    static bool IsNewTruck_Bundle_Download_OnCurrentVersion(int truck);
    static void SetNewTruck_Bundle_Download_OnCurrentVersion(int truck);
};

}  // namespace vantorel
