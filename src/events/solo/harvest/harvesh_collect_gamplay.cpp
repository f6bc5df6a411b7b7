/*
 * Links one shared dish counter to the game's level flow. countHarvestDishes registers it in three
 * places: level events clear and raise it, a won level adds it to the stored progress, and the
 * list of events at risk reads it while the level is unfinished.
 */
#include "events/solo/harvest/harvesh_collect_gamplay.h"

#include "core/store/sprefs.h"
#include "events/framework/event_strip.h"
#include "events/solo/harvest/harvest_keys.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/level_won.h"
#include "rewards/tickets/event_tickets.h"

namespace vantorel {

using Keys = HarvestKeys;

void HarveshCollectGamplay::CollectForHarvestEvent(MyHarvestType harvestType, int Amount) {
    if (harvestType != MyHarvestType::DishHarvest) return;
    // The stored status is read at the first dish only and holds for the whole level. Dishes are
    // counted even while no harvest runs; the readers of the count check the flag.
    if (!IsDishInitDone) IsDishHarvestRunning = SPrefs::GetString(Keys::DishHarvestActiveStatus) == "Yes";
    IsDishInitDone = true;
    DishGameplayCollect += Amount;
}

void HarveshCollectGamplay::StoreCollectedDataInDB() const {
    if (!IsDishHarvestRunning || DishGameplayCollect == 0) return;
    // With 40 stored and 12 served, 52 is written. The counter is cleared when the next level
    // starts, not here, so this must run once per won level.
    SPrefs::SetInt(Keys::HarvestCurrentProgress, SPrefs::GetInt(Keys::HarvestCurrentProgress) + DishGameplayCollect);
    state<EventTickets>().AddTicket(RewardType::DishHarvestTarget);
}

void countHarvestDishes() {
    auto& level = state<HarveshCollectGamplay>();
    levelEvents().listen([&level](const LevelEvent& event) {
        if (event.kind == LevelEvent::Started) level.DishResetDataVariables();
        if (event.kind == LevelEvent::DishServed) level.CollectForHarvestEvent(MyHarvestType::DishHarvest, 1);
    });
    state<LevelWon>().add(LevelWonPlace::DishHarvest, [&level](const WonLevel&) { level.StoreCollectedDataInDB(); });
    state<EventsAtRisk>().add(EventAtRiskPlace::DishHarvest, [&level](Object& icons) {
        if (level.IsDishHarvestRunning && level.DishGameplayCollect > 0)
            showAtRisk(icons, "icon_event_harvest", std::to_string(level.DishGameplayCollect));
    });
}

}  // namespace vantorel
