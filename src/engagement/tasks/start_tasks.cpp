/*
 * Connects the daily tasks to the map, the automatically opened popups and the news feed. Each of
 * them gets functions instead of values, so it reads the present state of DailyTaskMaster whenever
 * it asks. The counting of progress is started first, and it doesn't depend on the popup.
 */
#include "engagement/tasks/start_tasks.h"

#include "core/time/base_timer.h"
#include "core/time/global_timer_script.h"
#include "engagement/map_features.h"
#include "engagement/tasks/daily_task_keys.h"
#include "engagement/tasks/daily_task_master.h"
#include "engagement/tasks/daily_task_popup.h"
#include "events/news/news_feed.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

void startDailyTasks() {
    countForDailyTasks();
    state<MapFeatures>().add("DailyTasks", {.isUnlocked = DailyTaskMaster::CheckIsActive,
                                            .hasPrize = DailyTaskMaster::IsAnyRewardClaimable,
                                            .label = [] { return BaseTimer::text(GlobalTimerScript::GetTimer24()); },
                                            .arrived = DailyTaskMaster::CheckForTodaysTasks});
    // A null result means that the popup isn't wanted now. It is wanted while a reward can be
    // claimed and the stored day of its last automatic opening isn't today, so an unclaimed reward
    // doesn't bring it up again on the same day.
    state<AutoOpenOffers>().add(AutoOpenOfferType::DAILY_TASK, {.wanted = []() -> IBasePanelOpenConditionInterface* {
                                    const bool isWaiting = DailyTaskMaster::IsAnyRewardClaimable() &&
                                                           !AutoOpenDay(DailyTaskKeys::LastAutoOpenDay).isToday();
                                    return isWaiting ? &getPopup<DailyTaskPopup>() : nullptr;
                                }});
    // The feed shares its two checks with the map feature above, so both agree on when the tasks
    // are active and when a prize is waiting.
    state<NewsFeed>().add({.EventName = "DailyTasks",
                           .Name = translatable("Daily Tasks"),
                           .Description = translatable("Three new orders every day"),
                           .ClaimDescription = translatable("You have finished a daily task"),
                           .Icon = "icon_order_slips",
                           .checkIsActiveEvent = DailyTaskMaster::CheckIsActive,
                           .checkEventClaim = DailyTaskMaster::IsAnyRewardClaimable,
                           .EventUnlockedClick = [] { openPopup<DailyTaskPopup>(); }});
}

}  // namespace vantorel
