/*
 * Keeps the event's state in SPrefs and names the parts of it that are published.
 * BuildUpEventLastTruck ties the rest together: SetEventStatus raises it when the event ends,
 * canStart compares it with the unlocked truck, and the other published fields are grouped by it
 * through Street. The status itself isn't published, so a device learns of a finish elsewhere by
 * that number.
 */
#include "events/solo/build_up/buildup_event_static_variables.h"

#include <algorithm>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "records/players/published_field.h"

namespace vantorel {

namespace {

using Event = BuildupEventStaticVariables;

constexpr int LastTruckWithout = 5;  // the event starts with the next truck

// The moons in hand aren't published, because those that were spent would come back. They follow from the won levels
// and the areas: see BuildupEventStreet::update.
int64_t lastFinish(const Data::Map&);
// Street and publishedFinish need each other, so lastFinish is declared above and defined after
// both.
const PublishedGroup Street = ofPeriod(lastFinish);
const PublishedRules Count{.merges = greater, .endsWithPlayer = true, .group = &Street};
const Published<int> publishedFinish(Event::BuildUpEventLastTruck, Count);
const Published<int> publishedLevel(Event::totalLevelKey, Count);
const Published<int> publishedGifts(Event::totalGiftCollected, Count);
const Published<std::string> publishedAreas(Event::BuildUpEventAreas,
                                            {.merges = unite, .endsWithPlayer = true, .group = &Street});

int64_t lastFinish(const Data::Map& values) { return publishedFinish.of(values); }

// A stored finish below 5 counts as 5. So truck 5 is not enough and truck 6 is; after a finish at
// 6 it takes truck 7.
bool hasNewTruck() {
    return SPrefs::GetInt(DBKeys::LastTruckUnlocked) >
           std::max(LastTruckWithout, SPrefs::GetInt(Event::BuildUpEventLastTruck));
}

}  // namespace

void Event::SetEventStatus(ActiveStatus status) {
    SPrefs::SetString(IsCurretlyRunningBuildupEvent, nameOf(status));
    if (status == ActiveStatus::No) SPrefs::SetInt(BuildUpEventLastTruck, SPrefs::GetInt(DBKeys::LastTruckUnlocked));
}

bool Event::isRunning() { return SPrefs::GetString(IsCurretlyRunningBuildupEvent) == nameOf(ActiveStatus::Yes); }

bool Event::canStart() { return !isRunning() && hasNewTruck(); }
// This device still says Yes, but the published finish has caught up with its newest truck.
bool Event::hasFinishedElsewhere() { return isRunning() && !hasNewTruck(); }

int Event::GetCurrentLevel() { return SPrefs::GetInt(totalLevelKey, 1); }
void Event::SetCurrentLevel(int level) { SPrefs::SetInt(totalLevelKey, level); }
int Event::GetTotalMoons() { return SPrefs::GetInt(totalMoonKey); }
void Event::SetTotalMoons(int moons) { SPrefs::SetInt(totalMoonKey, moons); }
int Event::UserLastCollectdGift() { return SPrefs::GetInt(totalGiftCollected); }
void Event::SetLastGiftCollectedScore(int gifts) { SPrefs::SetInt(totalGiftCollected, gifts); }

void Event::ResetData() {
    // The status and BuildUpEventLastTruck stay, otherwise the same truck would start the event
    // again.
    for (const char* key : {totalLevelKey, totalMoonKey, totalGiftCollected, BuildUpEventAreas}) SPrefs::DeleteKey(key);
}

bool& Event::MoonCollectedOnLevelComplete() {
    struct Collected {
        bool moon = false;
    };
    return state<Collected>().moon;
}

}  // namespace vantorel
