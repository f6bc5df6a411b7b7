#include "accounts/cloud_save/daily_marks.h"

#include <algorithm>

#include "accounts/cloud_save_keys.h"
#include "core/time/server_time_check_controller.h"
#include "engine/base/date.h"
#include "rewards/arrival_gifts/welcome_back_keys.h"

namespace vantorel {
namespace {

using Keys = CloudSaveKeys;

/// Returns a date that is stored as a text or in ticks, or 0.
Date dateIn(const Data::Map& marks, const char* field) {
    const auto found = marks.find(field);
    if (found == marks.end() || !found->second.isText()) return {};
    const std::string& text = found->second.text();
    return Date::parse(text).value_or(Date{numberIn<int64_t>(trimmed(text)).value_or(0)});
}
/// Returns 0 for a date that can't be right, because the clock of the device that has written it was ahead.
Date unlessAhead(Date date, Span most) {
    return date == Date{} ? date : Date{ServerTimeCheckController::endOfBegun(date, most)};
}

int numberIn(const Data::Map& marks, const char* field) {
    const auto found = marks.find(field);
    return found == marks.end() ? 0 : int(found->second.asInt());
}

/// The days in a row on which the player has opened the daily rewards. The next day goes on from the last one.
struct Streak {
    const Data::Map& marks;
    Date last = unlessAhead(dateIn(marks, Keys::DailyRewardCurrentDateKey).midnight(), {});

    bool goesOnAt(Date day) const { return day - last <= Span::days(1); }
    int rewardAt(Date day) const { return numberIn(marks, Keys::DailyRewardIndexKey) + (day - last).wholeDays(); }
    bool isClaimedAt(Date day) const { return last == day && numberIn(marks, Keys::DailyRewardClaimedKey) == 0; }
};

/// Of two streaks that still go on, the longer one counts, and today is claimed if it is on either device.
Data::Map mergeStreaks(const Data::Map& a, const Data::Map& b) {
    constexpr int Rewards = 100;
    const Streak first{a}, second{b};
    if (first.last == Date{} || second.last == Date{}) return second.last == Date{} && first.last != Date{} ? a : b;

    const Date today = std::max(first.last, second.last);
    int reward = 0;
    for (const Streak& each : {first, second})
        if (each.goesOnAt(today)) reward = std::max(reward, each.rewardAt(today));
    const bool isFirstLater = dateIn(a, Keys::DailyRewardClaimedDay) > dateIn(b, Keys::DailyRewardClaimedDay);

    Data::Map both = first.last < second.last ? b : a;
    both[Keys::DailyRewardIndexKey] = reward % Rewards;
    both[Keys::DailyRewardClaimedKey] = first.isClaimedAt(today) || second.isClaimedAt(today) ? 0 : 1;
    both[Keys::DailyRewardStreak] =
        std::max(numberIn(a, Keys::DailyRewardStreak), numberIn(b, Keys::DailyRewardStreak));
    // The first days pay less to a player who has claimed them before, up to the day of the last claim.
    const Data::Map& claimedLast = isFirstLater ? a : b;
    for (const char* mark : {Keys::DailyRewardClaimedDay, Keys::DailyFirst6DaySaved})
        if (const auto found = claimedLast.find(mark); found != claimedLast.end()) both[mark] = found->second;
    return both;
}

/// Returns the date that the feature moves on with each reward.
Date dateOf(CloudField::Rule feature, const Data::Map& marks) {
    if (feature == CloudField::FreeSpin) return unlessAhead(dateIn(marks, Keys::SpinnerTimer), Span::days(1));
    if (feature == CloudField::GiftOfTheDay) return unlessAhead(dateIn(marks, Keys::DayStringBoosterReward), {});
    return unlessAhead(dateIn(marks, WelcomeBackKeys::lastWelcomeBackRewardDate), Span::days(31));
}

}  // namespace

Data::Map mergeDailyMarks(CloudField::Rule feature, const Data::Map& device, const Data::Map& cloud) {
    if (feature == CloudField::DailyReward) return mergeStreaks(device, cloud);
    return dateOf(feature, device) > dateOf(feature, cloud) ? device : cloud;
}

}  // namespace vantorel
