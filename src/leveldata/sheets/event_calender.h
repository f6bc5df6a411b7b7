// The definition of a calendar event: when it unlocks, on which days it runs, and which sheets have its settings.
//
//     const auto window = windowAround(calendar, GameUtilities::Now());
//     if (window) countDownTo(window->end);
#pragma once
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "leveldata/sheets/event_names.h"

namespace engine {
ENUM_NAMES(inline, Weekday, Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday)
}  // namespace engine

namespace vantorel {

ENUM(UnlockedType, LevelType = 0, TruckType = 1)
ENUM(TimerType, Weekly, Monthly, Specific, SingleDay, MoreThanOneDay, None)
ENUM(ActiveMonths, _28Days, _29Days, _30Days, _31Days, None)  // the length of a month

/// Days of the month, including both ends.
struct DayInterval {
    int first = 0, last = 0;
    RECORD(DayInterval, first, last)
};

/// The days on which an event runs without a break: from the midnight that begins the first day to the midnight that
/// ends the last one.
struct EventWindow {
    static constexpr Date Never{std::numeric_limits<int64_t>::max()};

    Date start, end;
    bool has(Date date) const { return start <= date && date < end; }
    int days() const { return (end - start).wholeDays(); }
    bool operator==(const EventWindow&) const = default;
};

struct EventCalender_GoogleSheet {
    struct ActiveMonthDate_ForSignleDays {
        ActiveMonths activeMonths = ActiveMonths::None;
        std::vector<int> DateIntervalList;
        RECORD(ActiveMonthDate_ForSignleDays, activeMonths, DateIntervalList)
    };
    struct ActiveMonthDate {
        ActiveMonths activeMonths = ActiveMonths::None;
        std::vector<DayInterval> DateIntervalList;
        RECORD(ActiveMonthDate, activeMonths, DateIntervalList)
    };

    EventCalenderName EventName = EventCalenderName::CookPass;
    int UnlockedAt = 40;  // a level or a truck
    UnlockedType unlockedType = UnlockedType::LevelType;
    TimerType timerType = TimerType::Weekly;
    bool isRequiredLogiIn = false;

    Weekday StartDay = Weekday::Sunday, EndDay = Weekday::Sunday;  // Weekly
    int StartDate = 0, EndDate = 0;                                // Monthly
    bool IsMonthEndDate = false;                                   // Monthly: it ends with the month
    bool IsResetInCurrentInterval = false;                         // Monthly: it repeats within the month,
    int NextTimeOpenDays = 0;                                      // after this many more days
    std::vector<Weekday> SpecificDays{};                           // Specific
    std::vector<int> DateList{};                                   // SingleDay
    std::vector<DayInterval> DateIntervalList{};                   // MoreThanOneDay
    // More days and intervals for the months of one length.
    std::vector<ActiveMonthDate_ForSignleDays> _ActiveMonthDate_SingleDayList{};
    std::vector<ActiveMonthDate> _ActiveMonthDateList{};

    std::vector<std::string> FileName{};  // its sheets; if there are none, those of its binding are used
    float ActivateTime = 1;               // minutes that the next new event waits for this one
    int Priority = 0;
    RECORD(EventCalender_GoogleSheet, EventName, UnlockedAt, unlockedType, timerType, isRequiredLogiIn, StartDay,
           EndDay, StartDate, EndDate, IsMonthEndDate, IsResetInCurrentInterval, NextTimeOpenDays, SpecificDays,
           DateList, DateIntervalList, _ActiveMonthDate_SingleDayList, _ActiveMonthDateList, FileName, ActivateTime,
           Priority)

    int Unlocked() const;  // the player's highest level or truck
    bool IsUnlocked() const { return Unlocked() >= UnlockedAt; }
    bool IsActive() const;  // true if it runs today
    /// Whether its sheets are downloaded. They always are, so that they have arrived when the event begins.
    static bool IsUnlockedAndActive() { return true; }
};

/// Returns the window that has this date, or nothing when the event doesn't run then. An event without a calendar
/// always runs, and its window ends Never. All countdowns, hints and records use this function.
std::optional<EventWindow> windowAround(const EventCalender_GoogleSheet&, Date);

/// The events module fills state<EventCalendars>() when the game starts.
struct EventCalendars {
    std::vector<EventCalender_GoogleSheet> eventList;

    const EventCalender_GoogleSheet* find(EventCalenderName) const;
};

}  // namespace vantorel
