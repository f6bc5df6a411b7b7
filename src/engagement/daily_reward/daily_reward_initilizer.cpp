/*
 * Keeps the track of daily rewards in the save and pays today's. DateValidation moves the record
 * to today, so isWaiting calls it first and Give starts with isWaiting. A claim then writes the
 * marks that isTodayRewardClaimed reads, raises the highest day and tells the listeners of
 * OnRewardClaimEvent. The index advances when the record is validated on the next day; it does not
 * depend on a claim.
 */
#include "engagement/daily_reward/daily_reward_initilizer.h"

#include <algorithm>

#include "accounts/cloud_save_keys.h"
#include "core/game_utilities.h"
#include "core/store/past_periods.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "engine/assets/resource.h"
#include "events/framework/event_reports.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = CloudSaveKeys;

SAVE_KEYS(Daily100DaysStartKey, Daily100DaysCompleteKey)

constexpr const char* DateFormat = "MM/dd/yyyy";
constexpr int DaysBetweenGifts = 7, ReplacedDays = 6;

struct DayRewards {
    std::vector<RewardDataType> rewards;
    RECORD(DayRewards, rewards)
};
struct DailyRewardTable {
    std::vector<DayRewards> days;
    std::vector<DayRewards> replacements;  // for the first days, once they were claimed before
    RECORD(DailyRewardTable, days, replacements)
};

// The fields that make up one run, put away and brought back together under its date.
// DailyRewardStreak is not among them: it is the highest day reached, and a new run leaves it
// alone.
const PastPeriods pastStreaks("DailyReward", {Keys::DailyRewardIndexKey, Keys::DailyRewardClaimedKey,
                                              Keys::DailyRewardCurrentDateKey, Keys::DailyRewardNextDateKey,
                                              Keys::DailyRewardClaimedDay, Keys::MaxContiniousDayPlayed});

std::string dayAfter(int days) { return (GameUtilities::Now() + Span::days(days)).text(DateFormat); }

/// One start with a wrong clock must not end a streak. It goes on when the date is right again.
void putBackStreak() {
    const std::string stored = SPrefs::GetString(Keys::DailyRewardCurrentDateKey);
    // Today is tried before yesterday. A run dated today needs no further step, while one dated
    // yesterday has today as its next date and goes on by one day in DateValidation.
    for (const std::string& day : {dayAfter(0), dayAfter(-1)})
        if (day != stored && pastStreaks.has(day)) {
            pastStreaks.change(stored, day);
            return;
        }
}

const EventReports& reports() {
    static const EventReports Reports{.feature = ByteBrewEventsHeader::Daily100Days,
                                      .start = {Daily100DaysStartKey},
                                      .completion = {Daily100DaysCompleteKey},
                                      .startForgetsCompletion = true};
    return Reports;
}

void report(int day, const std::vector<RewardDataType>& rewards) {
    reports().paid("Target_FREE_" + std::to_string(day), rewards);
    if (day >= DailyRewardInitilizer::Days)
        reports().completed();
    else if (day == 1)
        reports().started();
}

}  // namespace

Signal<int>& DailyRewardInitilizer::OnRewardClaimEvent() {
    struct Claimed : Signal<int> {};
    return state<Claimed>();
}

// ---- the record

void DailyRewardInitilizer::DateValidation() {
    const std::string date = dayAfter(0);
    if (SPrefs::GetString(Keys::DailyRewardCurrentDateKey) == date) return;
    if (SPrefs::GetString(Keys::DailyRewardNextDateKey) != date) putBackStreak();
    // Read again, because putBackStreak may have replaced the record.
    const std::string stored = SPrefs::GetString(Keys::DailyRewardCurrentDateKey);
    if (stored == date) return;
    int index = 0;
    if (!stored.empty()) {
        // A record at index 4 moves to 5 if its saved next date is today. If not, the run is put
        // away and a new one starts at 0. Index 99 wraps to 0 as well.
        const bool isNextDay = SPrefs::GetString(Keys::DailyRewardNextDateKey) == date;
        if (!isNextDay) pastStreaks.change(stored, date);
        if (isNextDay) index = (currentRewardIndex() + 1) % Days;
        SPrefs::SetInt(Keys::MaxContiniousDayPlayed, isNextDay ? SPrefs::GetInt(Keys::MaxContiniousDayPlayed) + 1 : 0);
    }
    SPrefs::SetInt(Keys::DailyRewardIndexKey, index);
    // 1 marks today's reward as open; Give writes 0 when it is claimed.
    SPrefs::SetInt(Keys::DailyRewardClaimedKey, 1);
    SPrefs::SetString(Keys::DailyRewardCurrentDateKey, date);
    SPrefs::SetString(Keys::DailyRewardNextDateKey, dayAfter(1));
}

int DailyRewardInitilizer::currentRewardIndex() {
    return std::clamp(SPrefs::GetInt(Keys::DailyRewardIndexKey), 0, Days - 1);
}
bool DailyRewardInitilizer::isTodayRewardClaimed() {
    const auto claimed = Date::parse(SPrefs::GetString(Keys::DailyRewardClaimedDay));  // maybe on another device
    // Either mark is enough: the flag, or a claim time that falls on today although the flag still
    // says open.
    return SPrefs::GetInt(Keys::DailyRewardClaimedKey) == 0 ||
           (claimed && claimed->midnight() == GameUtilities::Now().midnight());
}

bool DailyRewardInitilizer::CanCollectRewardToday() { return isSavedDayOver(Keys::DailyRewardClaimedDay); }

bool DailyRewardInitilizer::isWaiting() {
    DateValidation();
    return CanCollectRewardToday() && !isTodayRewardClaimed();
}

int DailyRewardInitilizer::Streak() { return SPrefs::GetInt(Keys::DailyRewardStreak); }

void DailyRewardInitilizer::IncreaseStreak(int day) {
    if (Streak() < day) SPrefs::SetInt(Keys::DailyRewardStreak, std::min(day, Days));
}

int DailyRewardInitilizer::currentMileStone() {
    // Today counts as passed once it is claimed. Index 6 still open gives 6 / 7 + 1 = 1, so day 7;
    // once claimed it gives 7 / 7 + 1 = 2, so day 14. Index 98 would give 105 and is cut to 100.
    const int passed = currentRewardIndex() + (isTodayRewardClaimed() ? 1 : 0);
    return std::min((passed / DaysBetweenGifts + 1) * DaysBetweenGifts, Days);
}

// ---- the rewards

std::vector<RewardDataType> DailyRewardInitilizer::rewardsOf(int index) {
    const auto& builtIn = resource<DailyRewardTable>("engagement/daily_reward");
    const size_t i = size_t(std::clamp(index, 0, Days - 1));
    // The saved value is the index of an early day that was claimed: 2 replaces indexes 0 to 2,
    // while a missing value counts as -1 and replaces none. The cap keeps the lookup within the
    // six replaced days.
    const int replaced = std::min(SPrefs::GetInt(Keys::DailyFirst6DaySaved, -1), ReplacedDays - 1);
    std::vector<RewardDataType> rewards =
        int(i) <= replaced ? builtIn.replacements.at(i).rewards : builtIn.days.at(i).rewards;

    using Sheet = CommonEventReward_GoogleSheet;
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<Sheet>(QNL_Events::Daily100Days);
    // The downloaded row wins over both built-in lists, but only if it exists and is not empty, so
    // a short sheet leaves the later days as built in.
    if (sheet && i < sheet->list.size() && !sheet->list[i].rewardList.empty()) rewards = sheet->list[i].rewardList;
    for (RewardDataType& reward : rewards) reward.remoteConfigType = RewardConfigType::Default;
    return rewards;
}

Shown DailyRewardInitilizer::GiveReward(Ref<Object> flyFrom) { return Give(flyFrom, 1); }
Shown DailyRewardInitilizer::GiveDoubleReward(Ref<Object> flyFrom) { return Give(flyFrom, 2); }

Shown DailyRewardInitilizer::Give(Ref<Object> flyFrom, int times) {
    if (!isWaiting()) return nullptr;
    // Taken once, so that the payment, the saved highest day, the report and the signal all speak
    // of the same day.
    const int index = currentRewardIndex();
    std::vector<RewardDataType> rewards = rewardsOf(index);
    for (RewardDataType& reward : rewards) reward.Amount *= times;

    Shown shown = claim({.header = translatable("Daily Rewards!"),
                         .box = RewardBoxType::None,
                         .flyFrom = flyFrom,
                         .allowDouble = false},
                        rewards, [&] {
                            SPrefs::SetInt(Keys::DailyRewardClaimedKey, 0);
                            SPrefs::SetString(Keys::DailyRewardClaimedDay, GameUtilities::Now().text());
                            IncreaseStreak(index + 1);
                            if (times == 1 && index < ReplacedDays) SPrefs::SetInt(Keys::DailyFirst6DaySaved, index);
                        });
    if (times == 1) report(index + 1, rewards);
    OnRewardClaimEvent().raise(index);
    return shown;
}

}  // namespace vantorel
