#include "events/solo/build_up/buildup_event_static_variables.h"

#include <algorithm>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

SAVE_KEYS(BuildUpEventLastTruck)  // the last truck that was unlocked when the event finished

constexpr int LastTruckWithout = 5;  // the event starts with the next truck

}  // namespace

using Event = BuildupEventStaticVariables;

void Event::SetEventStatus(ActiveStatus status) {
    SPrefs::SetString(IsCurretlyRunningBuildupEvent, nameOf(status));
    if (status == ActiveStatus::No) SPrefs::SetInt(BuildUpEventLastTruck, SPrefs::GetInt(DBKeys::LastTruckUnlocked));
}

bool Event::isRunning() { return SPrefs::GetString(IsCurretlyRunningBuildupEvent) == nameOf(ActiveStatus::Yes); }

bool Event::canStart() {
    const int lastTruck = std::max(LastTruckWithout, SPrefs::GetInt(BuildUpEventLastTruck));
    return !isRunning() && SPrefs::GetInt(DBKeys::LastTruckUnlocked) > lastTruck;
}

int Event::GetCurrentLevel() { return SPrefs::GetInt(totalLevelKey, 1); }
void Event::SetCurrentLevel(int level) { SPrefs::SetInt(totalLevelKey, level); }
int Event::GetTotalMoons() { return SPrefs::GetInt(totalMoonKey); }
void Event::SetTotalMoons(int moons) { SPrefs::SetInt(totalMoonKey, moons); }
int Event::UserLastCollectdGift() { return SPrefs::GetInt(totalGiftCollected); }
void Event::SetLastGiftCollectedScore(int gifts) { SPrefs::SetInt(totalGiftCollected, gifts); }

void Event::ResetData() {
    for (const char* key : {totalLevelKey, totalMoonKey, totalGiftCollected}) SPrefs::DeleteKey(key);
}

bool& Event::MoonCollectedOnLevelComplete() {
    struct Collected {
        bool moon = false;
    };
    return state<Collected>().moon;
}

}  // namespace vantorel
