/*
 * Offers coins that build up during a wait and can be collected when its timer has ended. Collect
 * claims the full amount, and the claim's callback restarts the timer and stores the day's count.
 * The wait and the amount come from the downloaded sheet or, without a usable row, from the
 * defaults. Collect also reports the completion and deletes the start key, so that reportStart can
 * report the next wait.
 */
#include "engagement/free_rewards/free_coins.h"

#include <string>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/global_timer_script.h"
#include "core/time/time_rules.h"
#include "events/framework/event_reports.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

SAVE_KEYS(FreeCoinsTimer, FreeCoinsCounter, FreeCoinsCounterDate, FreeCoinsStartKey, FreeCoinsCompleteKey)

constexpr int DefaultMinutes = 30, DefaultCoins = 100;

/// The first row of the downloaded sheet, or null if it has no wait or no reward.
const EventRewardClass_WithTarget* settings() {
    using Sheet = CommonEventReward_WithTarget_GoogleSheet;
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<Sheet>(QNL_Events::FreeCoins);
    if (!sheet || sheet->list.empty()) return nullptr;
    const auto& row = sheet->list.front();
    // The wait and the amount must both be positive, or the defaults replace them together.
    // gathered divides by the amount, so a zero must not get through.
    return row.Target > 0 && !row.rewardList.empty() && row.rewardList.front().Amount > 0 ? &row : nullptr;
}

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::FreeCoins,
            .start = {FreeCoinsStartKey},
            .completion = {FreeCoinsCompleteKey, ReportPeriod::None}};
}

/// The number of collections today.
int GetCounter() {
    const auto counted = Date::parse(SPrefs::GetString(FreeCoinsCounterDate));
    // A count saved on another day, or without a readable date, reads as 0, so the next collection
    // is number 1 again.
    return counted && isCurrentDay(counted->ticks, GameUtilities::Now()) ? SPrefs::GetInt(FreeCoinsCounter) : 0;
}

}  // namespace

int FreeCoins::timeInMinutes() { return settings() ? settings()->Target : DefaultMinutes; }
int FreeCoins::rewardCoinAmount() { return settings() ? settings()->rewardList.front().Amount : DefaultCoins; }

bool FreeCoins::IsCollectButtonAvailable() { return GlobalTimerScript::GetTimer(FreeCoinsTimer).expired; }
Span FreeCoins::Left() { return GlobalTimerScript::GetTimer(FreeCoinsTimer).left; }

int FreeCoins::gathered() {
    const int wait = timeInMinutes() * 60, secondsForCoin = wait / rewardCoinAmount();
    // With the defaults, 1800 seconds for 100 coins make one coin every 18 seconds, so 900 seconds
    // left show 50. An amount larger than the seconds of the wait makes secondsForCoin 0, and the
    // check then returns 0 instead of dividing by it.
    return secondsForCoin > 0 ? (wait - int(Left().totalSeconds())) / secondsForCoin : 0;
}

Shown FreeCoins::Collect(Ref<Object> flyFrom) {
    if (!IsCollectButtonAvailable()) return nullptr;
    const std::vector<RewardDataType> rewards{{RewardType::Coin, rewardCoinAmount()}};
    const int counter = GetCounter() + 1;
    Shown shown = claim(
        {.header = translatable("Free Coins!"), .box = RewardBoxType::None, .flyFrom = flyFrom, .onEachDevice = true},
        rewards, [&] {
            GlobalTimerScript::SetTimer(FreeCoinsTimer, timeInMinutes());
            SPrefs::SetInt(FreeCoinsCounter, counter);
            SPrefs::SetString(FreeCoinsCounterDate, GameUtilities::Now().text());
        });
    reports().paid("Target_" + std::to_string(counter), rewards);
    reports().completed();
    SPrefs::DeleteKey(FreeCoinsStartKey);  // the next wait has a start of its own
    return shown;
}

void FreeCoins::reportStart() {
    ByteBrewGameEvents record;
    record.Event_Start_Level = highestLevelUnlocked();
    reports().started(record);
}

}  // namespace vantorel
