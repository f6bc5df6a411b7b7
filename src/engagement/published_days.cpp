// Publishes when the player last took the gifts of the day, so that a device that is open meanwhile doesn't pay them
// again. The cloud save has these dates, too, but a device reads it only when it starts.
#include "accounts/cloud_save_keys.h"
#include "core/time/server_time_check_controller.h"
#include "engine/base/date.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Keys = CloudSaveKeys;

/// A date that is still to come can't be right, because the clock of the device that has published it was ahead.
template <int Days>
Data lastBegun(const Data& a, const Data& b) {
    const auto unlessAhead = [](const Data& value) {
        if (!value.isText()) return Data();
        const Date date =
            Date::parse(value.text()).value_or(Date{numberIn<int64_t>(trimmed(value.text())).value_or(0)});
        return ServerTimeCheckController::endOfBegun(date.midnight(), Span::days(Days)) == 0 ? Data() : value;
    };
    return laterEnd(unlessAhead(a), unlessAhead(b));
}

const Published<std::string> dailyReward(Keys::DailyRewardClaimedDay, {.merges = lastBegun<0>});
const Published<std::string> giftOfTheDay(Keys::DayStringBoosterReward, {.merges = lastBegun<0>});
const Published<std::string> freeSpin(Keys::SpinnerTimer, {.merges = lastBegun<1>});  // the end of that day

}  // namespace
}  // namespace vantorel
