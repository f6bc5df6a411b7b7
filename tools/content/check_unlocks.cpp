// Checks that the published trucks order no dish before it is unlocked, with the tuning that the build has published.
// `./test` runs it. Usage: check_unlocks [TRUCK]...
#include <cstdio>
#include <exception>
#include <numeric>
#include <vector>

#include "engine/scene/game.h"
#include "leveldata/check_unlock_data_miss_match.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"
#include "leveldata/tuning/azure_truk_downloader.h"

using namespace vantorel;

namespace {

// The download moves on only while frames are run. 600 steps of 1/60 second give it ten seconds of
// game time, after which the truck counts as failed.
void loadTuning(AzureTrukDownloader& tuning, int truck) {
    tuning.LoadSingleTrucksFromServer(truck);
    for (int frame = 0; frame < 600 && !tuning.IsServerLoaded(truck); frame++) game().step(1. / 60);
    if (!tuning.IsServerLoaded(truck)) throw DataError("its tuning can't be loaded");
}

/// Returns whether the truck is as it should be.
bool check(AzureTrukDownloader& tuning, int truck) try {
    // The tuning has to be loaded before the comparison, which is given only the truck's number.
    loadTuning(tuning, truck);
    const auto missMatched = CheckUnlockDataMissMatch::allMissMatchedData(truck);
    for (const auto& item : missMatched)
        std::printf("Truck %d: level %d-%d orders dish %s, which is unlocked at level %d.\n", truck, item.level,
                    item.subLevel, item.foodID.c_str(), item.unlockLevel);
    return missMatched.empty();
} catch (const DataError& error) {
    // The error ends here, so a truck without tuning counts as failed while the others are still
    // checked.
    std::printf("Truck %d: %s\n", truck, error.what());
    return false;
}

}  // namespace

int main(int count, char** arguments) {
    const Game game;
    usePackSources();
    std::vector<int> trucks;
    // A word that is no number becomes truck 0.
    for (int i = 1; i < count; i++) trucks.push_back(numberIn<int>(arguments[i]).value_or(0));
    if (trucks.empty()) {
        // Without arguments all trucks are checked: for a TruckLength of 3 the list becomes 1, 2,
        // 3.
        trucks.resize(size_t(state<TrucksLevelMaintain>().TruckLength()));
        std::iota(trucks.begin(), trucks.end(), 1);
    }
    auto& tuning = world().kept().add("Tuning").add<AzureTrukDownloader>();
    int failed = 0;
    // The loop goes on after a failure, so one run names the faults of all the trucks.
    for (const int truck : trucks) failed += !check(tuning, truck);
    if (!failed) std::printf("%zu trucks order only unlocked dishes.\n", trucks.size());
    return failed ? 1 : 0;
}
