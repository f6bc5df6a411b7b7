/*
 * Works out the unbroken run of days around a date on which a calendar event takes place.
 * windowNear() applies the rule of the timer type and proposes a window, which for weekly and
 * monthly timers may miss the date; windowAround() then drops it, and IsActive() asks for the
 * present moment. Bounds are midnights, and the end lies outside the window.
 */
#include "leveldata/sheets/event_calender.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

using Calendar = EventCalender_GoogleSheet;

// A month of 30 days gives 30 - 28 = 2, which is _30Days.
ActiveMonths lengthOfMonth(Date date) { return ActiveMonths(Date::daysInMonth(date.year(), date.month()) - 28); }

/// Adds the days of the first entry for months of this length.
template <class Day, class Extra>
std::vector<Day> withExtraDays(std::vector<Day> days, const std::vector<Extra>& extras, Date date) {
    auto extra = std::ranges::find(extras, lengthOfMonth(date), &Extra::activeMonths);
    if (extra != extras.end()) days.insert(days.end(), extra->DateIntervalList.begin(), extra->DateIntervalList.end());
    return days;
}

/// Windows may begin on a Sunday or end with one, but otherwise don't cross the turn of the week.
std::optional<EventWindow> weeklyWindow(const Calendar& calendar, Date date) {
    const int first = int(calendar.StartDay), last = int(calendar.EndDay), today = int(date.weekday());
    const Date lastSunday = date.midnight() - Span::days(today);
    if (last != 0) return EventWindow{lastSunday + Span::days(first), lastSunday + Span::days(last + 1)};
    const Date monday = lastSunday + Span::days(today == 0 ? -6 : 1);
    // The week starts on Monday here, so that a closing Sunday comes last. Saturday to Sunday
    // gives monday + 5 to monday + 7, and Sunday to Sunday gives the whole week.
    return EventWindow{monday + Span::days(std::max(first - 1, 0)), monday + Span::days(7)};
}

DayInterval monthlyDays(const Calendar& calendar, Date date) {
    const int lastDay = Date::daysInMonth(date.year(), date.month());
    const DayInterval days{calendar.StartDate, calendar.IsMonthEndDate ? lastDay : calendar.EndDate};
    const int length = days.last - days.first + 1;
    if (!calendar.IsResetInCurrentInterval || date.day() <= days.last || length < 1) return days;
    // With days 1 to 5 and NextTimeOpenDays 2, the 6th gives 3 / 5 = 0, raised to 1, so next is 2
    // + 5 + 1 = 8 and the 6th lies outside 8 to 12. The 13th gives 10 / 5 = 2 and the repeat 13 to
    // 17.
    const int repeats = std::max(1, (date.day() - 1 - calendar.NextTimeOpenDays) / length);
    const int next = calendar.NextTimeOpenDays + repeats * length + 1;
    // No repeat begins on the month's last day or later. The first interval, returned instead, is
    // already over, so windowAround() finds nothing.
    return next < lastDay ? DayInterval{next, next + length - 1} : days;
}

std::optional<EventWindow> daysOfMonth(DayInterval days, Date date) {
    // This is the start of day 0, so adding n days gives the start of day n. Days 28 to 32 in a
    // month of 31 are cut to 31, and the window ends as the next month begins.
    const Date beforeFirst = date.midnight() - Span::days(date.day());
    const int last = std::min(days.last, Date::daysInMonth(date.year(), date.month()));
    return EventWindow{beforeFirst + Span::days(std::max(days.first, 1)), beforeFirst + Span::days(last + 1)};
}

std::optional<EventWindow> windowNear(const Calendar& calendar, Date date) {
    const EventWindow today{date.midnight(), date.midnight() + Span::days(1)};
    switch (calendar.timerType) {
        case TimerType::Weekly:
            return weeklyWindow(calendar, date);
        case TimerType::Monthly:
            return daysOfMonth(monthlyDays(calendar, date), date);
        case TimerType::Specific:
            if (std::ranges::count(calendar.SpecificDays, date.weekday()) > 0) return today;
            break;
        case TimerType::SingleDay:
            if (std::ranges::count(withExtraDays(calendar.DateList, calendar._ActiveMonthDate_SingleDayList, date),
                                   date.day()) > 0)
                return today;
            break;
        case TimerType::MoreThanOneDay:
            // The first interval with the date wins, and intervals that touch aren't joined into
            // one window.
            for (DayInterval days : withExtraDays(calendar.DateIntervalList, calendar._ActiveMonthDateList, date))
                if (days.first <= date.day() && date.day() <= days.last) return daysOfMonth(days, date);
            break;
        case TimerType::None:
            return EventWindow{{}, EventWindow::Never};
    }
    return {};
}

}  // namespace

std::optional<EventWindow> windowAround(const Calendar& calendar, Date date) {
    const auto window = windowNear(calendar, date);
    return window && window->has(date) ? window : std::nullopt;
}

int EventCalender_GoogleSheet::Unlocked() const {
    const bool byTruck = unlockedType == UnlockedType::TruckType;
    // Without a saved value the player counts as being at level or truck 1.
    return SPrefs::GetInt(byTruck ? DBKeys::LastTruckUnlocked : DBKeys::LastHighestLevelUnlocked, 1);
}

bool EventCalender_GoogleSheet::IsActive() const { return windowAround(*this, GameUtilities::Now()).has_value(); }

const EventCalender_GoogleSheet* EventCalendars::find(EventCalenderName name) const {
    auto found = std::ranges::find(eventList, name, &EventCalender_GoogleSheet::EventName);
    return found == eventList.end() ? nullptr : &*found;
}

}  // namespace vantorel
