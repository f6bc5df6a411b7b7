// Publishes when the player last took the gifts of the day, so that a device that is open meanwhile doesn't pay them
// again. The cloud save has these dates, too, but a device reads it only when it starts.
#include "accounts/cloud_save_keys.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = CloudSaveKeys;

/// A claim of a day that is still to come can't be right.
PublishedRules lastDay(int mostAhead) { return {.merges = laterEnd, .mostAhead = Span::days(mostAhead)}; }

const Published<std::string> dailyReward(Keys::DailyRewardClaimedDay, lastDay(0));
const Published<std::string> giftOfTheDay(Keys::DayStringBoosterReward, lastDay(0));
const Published<std::string> freeSpin(Keys::SpinnerTimer, lastDay(1));  // the end of that day

}  // namespace
}  // namespace vantorel
