#include "leveldata/sheets/event_calender.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

int daysInThisMonth() {
    const Date now = GameUtilities::Now();
    return Date::daysInMonth(now.year(), now.month());
}

/// Adds the days of the first entry for months of the current length.
template <class Day, class Extra>
std::vector<Day> withExtraDays(std::vector<Day> days, const std::vector<Extra>& extras) {
    auto extra = std::ranges::find(extras, EventCalender_GoogleSheet::CurrentMonthType(), &Extra::activeMonths);
    if (extra != extras.end()) days.insert(days.end(), extra->DateIntervalList.begin(), extra->DateIntervalList.end());
    return days;
}

}  // namespace

bool isInWeek(Weekday day, Weekday start, Weekday end) {
    if (end == Weekday::Sunday) return day == Weekday::Sunday || day >= start;
    return start <= day && day <= end;
}

int EventCalender_GoogleSheet::Unlocked() const {
    const bool byTruck = unlockedType == UnlockedType::TruckType;
    return SPrefs::GetInt(byTruck ? DBKeys::LastTruckUnlocked : DBKeys::LastHighestLevelUnlocked, 1);
}

ActiveMonths EventCalender_GoogleSheet::CurrentMonthType() { return ActiveMonths(daysInThisMonth() - 28); }

DayInterval EventCalender_GoogleSheet::monthlyWindow() const {
    const int today = GameUtilities::Now().day(), lastDay = daysInThisMonth();
    const DayInterval window{StartDate, IsMonthEndDate ? lastDay : EndDate};
    const int length = window.last - window.first + 1;
    if (!IsResetInCurrentInterval || today <= window.last || length < 1) return window;
    const int next = today / length * length + NextTimeOpenDays + 1;
    return next < lastDay ? DayInterval{next, std::min(next + length - 1, lastDay)} : window;
}

std::vector<int> EventCalender_GoogleSheet::singleDays() const {
    return withExtraDays(DateList, _ActiveMonthDate_SingleDayList);
}

std::vector<DayInterval> EventCalender_GoogleSheet::intervals() const {
    return withExtraDays(DateIntervalList, _ActiveMonthDateList);
}

bool EventCalender_GoogleSheet::IsActive() const {
    const Date now = GameUtilities::Now();
    const auto hasToday = [&](DayInterval days) { return days.first <= now.day() && now.day() <= days.last; };
    switch (timerType) {
        case TimerType::Weekly:
            return isInWeek(now.weekday(), StartDay, EndDay);
        case TimerType::Monthly:
            return hasToday(monthlyWindow());
        case TimerType::Specific:
            return std::ranges::count(SpecificDays, now.weekday()) > 0;
        case TimerType::SingleDay:
            return std::ranges::count(singleDays(), now.day()) > 0;
        case TimerType::MoreThanOneDay:
            return std::ranges::any_of(intervals(), hasToday);
        case TimerType::None:
            return true;
    }
    return false;
}

const EventCalender_GoogleSheet* EventCalendars::find(EventCalenderName name) const {
    auto found = std::ranges::find(eventList, name, &EventCalender_GoogleSheet::EventName);
    return found == eventList.end() ? nullptr : &*found;
}

}  // namespace vantorel
