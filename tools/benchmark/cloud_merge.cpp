/*
 * Times the merge of a complete cloud save into a device. timeCloudMerge fills the local save,
 * uploads it with a first sync, empties the local store and syncs twice more. sync steps the game
 * until the answer arrives and keeps the longest step, because a freeze shows in a single frame
 * and not in the total. The stars counted before the reset show whether the save came back.
 */
#include "cloud_merge.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <stdexcept>

#include "../../tests/support/twenty_items_each.h"
#include "accounts/cloud_save/firebase_data_save.h"
#include "accounts/cloud_save/game_sync_device.h"
#include "accounts/identity/identity.h"
#include "app/app.h"
#include "connection/cloud.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "records/access/save_access.h"

using namespace vantorel;

namespace {

// Saves every level and every upgrade once per star, SubLevels times in all. The last level of the
// last truck bounds the levels.
void completeEveryTruck(const TruckTable& table) {
    auto& progress = state<GameDataSave>();
    const int lastLevel = table.levels(table.count()).last;
    for (int star = 0; star < TruckData::SubLevels; star++) {
        for (int level = 1; level <= lastLevel; level++) progress.SaveLevel(level);
        for (int truck = 1; truck <= table.count(); truck++)
            for (const std::string& item : table.upgrades(truck)) progress.SaveItemUpgrade(truck, item);
    }
    for (int truck = 1; truck <= table.count(); truck++) progress.SaveUnlockedItems(truck, table.upgrades(truck));
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, table.count());
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, lastLevel);
}

/// Returns the longest frame in ms.
double sync(FirebaseDataSave& cloud) {
    // Empty means that no answer has come yet; a failed sync is a result that tests false. An
    // answer given before the first step skips the loop and returns 0.
    std::optional<SyncResult> result;
    double longest = 0;
    cloud.DoFullSyncReadWrite("1", [&](const SyncResult& given) { result = given; });
    while (!result) {
        const auto begin = std::chrono::steady_clock::now();
        game().step(1. / 60);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
        longest = std::max(longest, time.count());
    }
    if (!*result) throw std::runtime_error("the sync ended with " + nameOf(result->outcome));
    return longest;
}

}  // namespace

bool timeCloudMerge() {
    constexpr double Limit = 50;
    const Game game(gameOptions());
    // The table has to be replaced before the save is filled, since its trucks, levels and
    // upgrades decide what gets saved.
    provide<TruckTable>(std::make_unique<TwentyItemsEach>());
    const TruckTable& table = service<TruckTable>();
    completeEveryTruck(table);
    const int stars = state<GameDataSave>().GetTotalStars();

    state<Identity>().start();
    state<FirebaseCommonInitilizer>().InitializeFirebase();
    documents()->commit(Batch()
                            .set(saveIdCounter(), {{SaveIdCounterField, 1}})
                            .set(saveMappings() / "1", {{MappingDeviceField, platform().deviceId}}));
    GameSyncDevice device;
    FirebaseDataSave cloud(device);
    // This sync only brings the save to the cloud; its time is neither printed nor held to the
    // limit.
    sync(cloud);

    MyDB::ResetDatabase(true);
    // The initialisers run from left to right, so the first sync meets the emptied store and the
    // second one the restored save.
    const double restore = sync(cloud), repeat = sync(cloud);
    if (state<GameDataSave>().GetTotalStars() != stars) throw std::runtime_error("the stars didn't come back");
    std::printf("%d trucks, %d stars: %.1f ms into a new save, %.1f ms into a complete one\n", table.count(), stars,
                restore, repeat);
    return std::max(restore, repeat) <= Limit;
}
