/*
 * Moves the player on to the next truck and keeps the key counters right. LastTruckUnlocked is the
 * truck being completed, while BoxKeyCounter and TotalKeysToCollect run across all trucks and can
 * be compared directly. The unlock is written in the callback of the gifts' claim, and a separate
 * check rebuilds the counters from the saved levels.
 */
#include "progression/keys/truck_unlock.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/keys_of_active_truck.h"
#include "rewards/feature_rewards.h"

namespace vantorel {
namespace {

struct TruckCompleteRewards {
    std::vector<RewardDataType> rewards;
    RECORD(TruckCompleteRewards, rewards)
};

int truckToComplete() { return SPrefs::GetInt(DBKeys::LastTruckUnlocked); }

// For a truck with levels 11 to 22, the counter starts at 10 and the target is 22, so 12 keys are
// to be won.
void countKeysOf(int truck) {
    const auto& trucks = state<TrucksLevelMaintain>();
    SPrefs::SetInt(DBKeys::TotalKeysToCollect, trucks.CurrentTruckLevelsEnd(truck));
    SPrefs::SetInt(DBKeys::BoxKeyCounter, trucks.CurrentTruckStart(truck));
}

}  // namespace

bool CheckForNewTruckUnlock() {
    const int next = truckToComplete() + 1;
    return SPrefs::GetInt(DBKeys::BoxKeyCounter) >= SPrefs::GetInt(DBKeys::TotalKeysToCollect) &&
           next <= state<TrucksLevelMaintain>().TruckLength() && service<TruckPacks>().isPublished(next);
}

const std::vector<RewardDataType>& giftsOfNewTruck() {
    constexpr size_t Cards = 3;  // on the new truck's screen
    const auto& builtIn = resource<TruckCompleteRewards>("truck_complete_rewards").rewards;
    const auto& gifts = rewardsOf(QNL_Events::TruckComplete, builtIn);
    // The screen has a fixed number of cards, so a list of another length is replaced by the
    // built-in one.
    return gifts.size() == Cards ? gifts : builtIn;
}

std::shared_ptr<Payout> unlockNextTruck() {
    const int truck = truckToComplete() + 1;
    // The number is captured by value, because truckToComplete() + 1 would give a later truck once
    // LastTruckUnlocked is written.
    return claimWithoutShowing({.box = RewardBoxType::None}, giftsOfNewTruck(), [truck] {
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, truck);
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, state<TrucksLevelMaintain>().CurrentTruckStart(truck) + 1);
        countKeysOf(truck);
        state<KeysOfActiveTruck>().ResetKeysDB();
    });
}

void CheckForMissingKeys() {
    const int truck = truckToComplete();
    const TruckData* won = state<GameDataSave>().GetTruckData(truck);
    if (!won) return;
    const auto& trucks = state<TrucksLevelMaintain>();
    int keys = trucks.CurrentTruckStart(truck);
    // A level counts if its won sublevels reach the one with the key: with the key at 3, two wins
    // add nothing. A key sublevel of 0 is skipped.
    for (const auto& [level, subLevelsWon] : won->levelsInfo)
        if (int key = GameKeys::keySubLevel(level); key && subLevelsWon >= key) keys++;
    if (SPrefs::GetInt(DBKeys::TotalKeysToCollect) != trucks.CurrentTruckLevelsEnd(truck))
        SPrefs::SetInt(DBKeys::TotalKeysToCollect, trucks.CurrentTruckLevelsEnd(truck));
    // The counter is raised but never lowered here.
    if (SPrefs::GetInt(DBKeys::BoxKeyCounter) < keys) SPrefs::SetInt(DBKeys::BoxKeyCounter, keys);
}

}  // namespace vantorel
