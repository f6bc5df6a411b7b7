/*
 * Checks on which dates an event runs, whether saved progress still belongs to the present run,
 * and what the calendar writes into the save. The window tests hand a calendar and a date straight
 * to windowAround. The others add rows to the game's calendar, set the clock and the player's
 * progress, and then ask the gate, so rows and clock must be in place before the question. Clock,
 * rows and save are shared within a test, which is why cases that run in a loop use different
 * event names.
 */
#include "events/framework/calendar.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "support/game_test.h"

using namespace vantorel;
using Gate = CheckEventActivateDeActivate;

namespace {

struct CalendarTest : GameTest {
    // Level 50 is above the 40 that a row asks for by default, so the dates alone decide unless a
    // test lowers the level.
    CalendarTest() { SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 50); }
    void itIs(Date now) { game.clock.utc = now; }
    /// Adds an event with this name and calendar.
    static void add(const char* event, const EventCalender_GoogleSheet& calendar) {
        CalendarRow row;
        // Assigns just the calendar part of the row. Its other fields keep their defaults, except
        // for the id set next.
        static_cast<EventCalender_GoogleSheet&>(row) = calendar;
        row.id = event;
        state<GameCalendar>().add(row);
    }
};

using Calendar = EventCalender_GoogleSheet;

// Sunday is the last day of a week when it ends a window and the first when it starts one. Sunday
// to Sunday stands for the whole week.
Calendar weekly(Weekday first, Weekday last) {
    return {.timerType = TimerType::Weekly, .StartDay = first, .EndDay = last};
}
// With reset, the window repeats through the month at its own length: 1 to 7 is followed by 8 to
// 14, and so on. Without it, the window opens once a month.
Calendar monthly(int first, int last, bool reset = false) {
    return {.timerType = TimerType::Monthly, .StartDate = first, .EndDate = last, .IsResetInCurrentInterval = reset};
}
Calendar onWeekdays(std::vector<Weekday> days) { return {.timerType = TimerType::Specific, .SpecificDays = days}; }
// The dates are days of the month, so the event returns in each month that has them.
Calendar onDates(std::vector<int> dates) { return {.timerType = TimerType::SingleDay, .DateList = dates}; }
Calendar inIntervals(std::vector<DayInterval> days) {
    return {.timerType = TimerType::MoreThanOneDay, .DateIntervalList = days};
}
// Without a timer the event has no window to leave, and it runs on whatever date is asked for.
const Calendar Always{.timerType = TimerType::None};

}  // namespace

// The cases sit on the edges of windows. Friday to Sunday includes Sunday 3 May, since Sunday
// closes the week, but Saturday to Tuesday doesn't wrap into the next week and is closed on Monday
// 4 May. Days past a month's end do no harm: 29 to 31 is open on 29 February 2028.
TEST_F(CalendarTest, AnEventRunsOnItsDays) {
    using enum Weekday;
    struct Case {
        const char* what;
        Calendar calendar;
        Date now;  // 2026-05-03 is a Sunday
        bool active;
    } cases[] = {
        {"always", Always, Date::of(2026, 5, 3), true},
        {"the first day", weekly(Monday, Thursday), Date::of(2026, 5, 4), true},
        {"the last moment", weekly(Monday, Thursday), Date::of(2026, 5, 7, 23, 59, 59), true},
        {"midnight after it", weekly(Monday, Thursday), Date::of(2026, 5, 8), false},
        {"a Sunday ends the week", weekly(Friday, Sunday), Date::of(2026, 5, 3), true},
        {"before a week's end", weekly(Friday, Sunday), Date::of(2026, 5, 7), false},
        {"every day", weekly(Sunday, Sunday), Date::of(2026, 5, 6), true},
        {"no window over the week's end", weekly(Saturday, Tuesday), Date::of(2026, 5, 4), false},
        {"the month's 25th", monthly(1, 25), Date::of(2026, 5, 25, 23), true},
        {"the month's 26th", monthly(1, 25), Date::of(2026, 5, 26), false},
        {"a leap day", monthly(29, 31), Date::of(2028, 2, 29), true},
        {"a weekday of several", onWeekdays({Monday, Friday}), Date::of(2026, 5, 8), true},
        {"none of them", onWeekdays({Monday, Friday}), Date::of(2026, 5, 7), false},
        {"a date", onDates({4, 31}), Date::of(2026, 5, 31), true},
        {"no date", onDates({4, 31}), Date::of(2026, 5, 30), false},
        {"an interval's last day", inIntervals({{3, 5}, {10, 12}}), Date::of(2026, 5, 12, 23), true},
        {"between intervals", inIntervals({{3, 5}, {10, 12}}), Date::of(2026, 5, 6), false},
    };
    for (const Case& c : cases) EXPECT_EQ(windowAround(c.calendar, c.now).has_value(), c.active) << c.what;
}

// A window starts at midnight of its first day and ends at the midnight after its last, and that
// end is already outside. Friday 1 to Sunday 3 January 2027 therefore ends on the 4th at 00:00,
// when the event is closed.
TEST_F(CalendarTest, AWindowLastsFromMidnightToMidnight) {
    using enum Weekday;
    // The copy for later is made here, before its gap is set, so the two repeating calendars
    // differ in that alone. Repeats of seven days start on the 1st, 8th, 15th, 22nd and 29th; the
    // last is cut at the month's end.
    Calendar toMonthEnd = monthly(22, 0), repeated = monthly(1, 7, true), later = repeated;
    // The end date 0 is no day of a month. This flag puts the month's last day in its place: the
    // 31st in December, the 29th in February 2028.
    toMonthEnd.IsMonthEndDate = true;
    // Leaves three closed days between repeats: 1 to 7 is open, 8 to 10 closed, 11 to 17 open. So
    // 17 September lies in a window and the 9th doesn't.
    later.NextTimeOpenDays = 3;
    Calendar byLength = onDates({1});
    // Dates can depend on the month's length. The 15th is listed for months of 30 days, so the
    // event opens on 15 September but not on 15 October, a month of 31.
    byLength._ActiveMonthDate_SingleDayList = {{ActiveMonths::_30Days, {15}}};
    struct Case {
        const char* what;
        Calendar calendar;
        const char *date, *start, *end;  // no start: it doesn't run
    } cases[] = {
        {"Friday to Sunday, on a Friday", weekly(Friday, Sunday), "2027-01-01 10:00:00", "2027-01-01", "2027-01-04"},
        {"the same, on the Sunday", weekly(Friday, Sunday), "2027-01-03 23:59:59", "2027-01-01", "2027-01-04"},
        {"the same, a moment later", weekly(Friday, Sunday), "2027-01-04", nullptr, nullptr},
        {"Monday to Wednesday over the year's end", weekly(Monday, Wednesday), "2025-01-01", "2024-12-30",
         "2025-01-02"},
        {"a whole week", weekly(Monday, Sunday), "2026-12-31", "2026-12-28", "2027-01-04"},
        {"every day", weekly(Sunday, Sunday), "2026-12-27", "2026-12-21", "2026-12-28"},
        {"from a Sunday on", weekly(Sunday, Tuesday), "2026-12-28", "2026-12-27", "2026-12-30"},
        {"the 1st to the 7th", monthly(1, 7), "2026-12-07 12:00:00", "2026-12-01", "2026-12-08"},
        {"to the month's end", toMonthEnd, "2026-12-31", "2026-12-22", "2027-01-01"},
        {"to the end of a leap February", toMonthEnd, "2028-02-29", "2028-02-22", "2028-03-01"},
        {"a window longer than February", monthly(20, 31), "2027-02-28", "2027-02-20", "2027-03-01"},
        {"repeated, on its last day", repeated, "2026-09-14", "2026-09-08", "2026-09-15"},
        {"repeated, cut at the month's end", repeated, "2026-09-29", "2026-09-29", "2026-10-01"},
        {"repeated after three more days", later, "2026-09-17", "2026-09-11", "2026-09-18"},
        {"between its repeats", later, "2026-09-09", nullptr, nullptr},
        {"a weekday", onWeekdays({Thursday, Friday}), "2026-12-31", "2026-12-31", "2027-01-01"},
        {"a date of 30-day months", byLength, "2026-09-15", "2026-09-15", "2026-09-16"},
        {"no date of October", byLength, "2026-10-15", nullptr, nullptr},
        {"an interval", inIntervals({{3, 5}, {10, 12}}), "2026-05-11", "2026-05-10", "2026-05-13"},
    };
    for (const Case& c : cases) {
        // The parsed date is used without a test, so the dates in the table must be well formed.
        const auto window = windowAround(c.calendar, *Date::parse(c.date));
        EXPECT_EQ(window.has_value(), c.start != nullptr) << c.what;
        // A closed case has no start and no end to compare.
        if (!window || !c.start) continue;
        EXPECT_EQ(window->start.text(), Date::parse(c.start)->text()) << c.what;
        EXPECT_EQ(window->end.text(), Date::parse(c.end)->text()) << c.what;
    }
}

// Progress counts as current when its stamp and the present moment fall in the same run, not
// merely on the same weekday or date: 4 April and 4 May are two runs. A plain monthly event
// compares months, so a stamp of 1 May still counts on the 20th though its window opens on the
// 5th. With reset, the stamp must lie in the window itself.
TEST_F(CalendarTest, WhatWasReachedBelongsToOneRunOfTheEvent) {
    using enum Weekday;
    struct Case {
        const char* what;
        Calendar calendar;
        Date stamp, now;
        bool current;
    } cases[] = {
        {"the same week", weekly(Monday, Sunday), Date::of(2026, 5, 4), Date::of(2026, 5, 9), true},
        {"last week", weekly(Monday, Sunday), Date::of(2026, 5, 1), Date::of(2026, 5, 4), false},
        {"this Sunday morning", weekly(Monday, Sunday), Date::of(2026, 5, 10, 8), Date::of(2026, 5, 10, 20), true},
        {"a week over the year's end", weekly(Monday, Sunday), Date::of(2026, 12, 30), Date::of(2027, 1, 1), true},
        {"the same month", monthly(5, 20), Date::of(2026, 5, 1), Date::of(2026, 5, 20), true},
        {"before this month's window", monthly(5, 20, true), Date::of(2026, 5, 1), Date::of(2026, 5, 20), false},
        {"the month before", monthly(5, 20), Date::of(2026, 4, 20), Date::of(2026, 5, 5), false},
        {"the same month last year", monthly(5, 20), Date::of(2025, 5, 6), Date::of(2026, 5, 6), false},
        {"the same day", onWeekdays({Monday}), Date::of(2026, 5, 4, 1), Date::of(2026, 5, 4, 23), true},
        {"a Monday before", onWeekdays({Monday}), Date::of(2026, 4, 27), Date::of(2026, 5, 4), false},
        {"the same date last month", onDates({4}), Date::of(2026, 4, 4), Date::of(2026, 5, 4), false},
        {"the same interval", inIntervals({{3, 5}}), Date::of(2026, 5, 3), Date::of(2026, 5, 5), true},
        {"its days in an earlier month", inIntervals({{3, 5}}), Date::of(2026, 4, 4), Date::of(2026, 5, 4), false},
        {"its days a year ago", inIntervals({{3, 5}}), Date::of(2025, 5, 4), Date::of(2026, 5, 4), false},
        {"the interval before", inIntervals({{3, 5}, {7, 9}}), Date::of(2026, 5, 4), Date::of(2026, 5, 8), false},
        {"without a calendar nothing lasts", Always, Date::of(2026, 5, 4), Date::of(2026, 5, 4), false},
    };
    for (const Case& c : cases) {
        // The description serves as the event's name, so the opened mark of one case can't be
        // found by another.
        add(c.what, c.calendar);
        itIs(c.now);
        // Here the stamp is handed over as ticks. The second half of the loop has the gate store
        // one itself, and both ways must agree.
        EXPECT_EQ(Gate::CheckEvent_LastupdateTime(c.what, c.stamp.ticks), c.current) << c.what;

        // SetIsOpenOnce takes no time and stamps with the game's clock, so the clock goes back to
        // the stamp first and forward again before the question.
        itIs(c.stamp);
        Gate::SetIsOpenOnce(c.what);
        itIs(c.now);
        EXPECT_EQ(Gate::CheckIsOpenOnce(c.what), c.current) << c.what;
    }
}

TEST_F(CalendarTest, AnEventWaitsForThePlayerAndForItsTurn) {
    // An event without a row is still gated by the player's level: open at 50, closed at 39.
    EXPECT_TRUE(Gate::IsEventUnlockedAndActive("Unknown"));  // from level 40
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 39);
    EXPECT_FALSE(Gate::IsEventUnlockedAndActive("Unknown"));

    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 3);
    // This row asks for the third truck. The level stays at 39 from above, which shows that it no
    // longer matters for such a row.
    Calendar byTruck{.UnlockedAt = 3, .unlockedType = UnlockedType::TruckType, .timerType = TimerType::None};
    add("Show", byTruck);
    // The same calendar is used again with a priority, so Show and Race differ in nothing else but
    // their names.
    byTruck.Priority = 2;
    add("Race", byTruck);
    EXPECT_TRUE(Gate::IsEventUnlockedAndActive("Race"));
    // Refuses a turn to every event. Race, with priority 2, must then wait, while Show has no
    // priority and runs on.
    struct Waiting : EventActivation {
        bool IsEventActivated(const std::string&) const override { return false; }
    };
    provide<EventActivation>(std::make_unique<Waiting>());
    EXPECT_FALSE(Gate::IsEventUnlockedAndActive("Race"));
    EXPECT_TRUE(Gate::IsEventUnlockedAndActive("Show"));
}

TEST_F(CalendarTest, OtherVersionsFindTheDatesInTheSaveButThisOneReadsItsRows) {
    using enum Weekday;
    add("Week", weekly(Friday, Sunday));
    Calendar toMonthEnd = monthly(22, 0);
    toMonthEnd.IsMonthEndDate = true;
    toMonthEnd.UnlockedAt = 50;
    toMonthEnd.Priority = 1;
    add("Month", toMonthEnd);
    add("Repeated", monthly(1, 7, true));
    add("Interval", inIntervals({{3, 5}, {10, 12}}));
    for (const char* event : {"Week", "Month", "Repeated", "Interval"}) {
        // What another version has saved, with another calendar:
        SPrefs::SetString(event + std::string("_EndDay"), "Specific");
        SPrefs::SetInt(event + std::string("_UnlockedAt"), 99);
        SPrefs::SetInt(event + std::string("_EndDate"), 2);
        SPrefs::SetString(event + std::string("_EndWeekDay"), "Monday");
    }
    itIs(Date::of(2027, 2, 28));  // a Sunday
    EXPECT_TRUE(Gate::IsEventUnlockedAndActive("Week"));
    EXPECT_TRUE(Gate::IsEventUnlockedAndActive("Month"));

    // Writes the dates of the windows that are open now over what the other version left.
    state<GameCalendar>().update();
    // Joins the saved fields into one line. A missing weekday is left out and a missing number
    // becomes a dash, so the test also sees which keys were deleted.
    const auto saved = [](const std::string& event) {
        std::string all = SPrefs::GetString(event + "_UnlockedType") + SPrefs::GetString(event + "_EndDay");
        for (const char* key : {"_StartWeekDay", "_EndWeekDay"})
            if (SPrefs::HasKey(event + key)) all += " " + SPrefs::GetString(event + key);
        for (const char* key : {"_UnlockedAt", "_StartDate", "_EndDate", "_EventInterval"})
            all += SPrefs::HasKey(event + key) ? " " + std::to_string(SPrefs::GetInt(event + key)) : " -";
        return all + " " + std::to_string(SPrefs::GetInt("Priority_" + event)) + " " +
               SPrefs::GetString("IsCurretlyRunning" + event);
    };
    // Three is the number of days from Friday to Sunday. The dash in the place of the end date
    // shows that the foreign 2 was removed.
    EXPECT_EQ(saved("Week"), "LevelTypeWeekly Friday Sunday 40 - - 3 0 Yes");
    EXPECT_EQ(saved("Month"), "LevelTypeMonthly 50 22 28 7 1 Yes");
    // The row says 1 to 7, but the save gets the repeat that is running on the 28th: 22 to 28.
    EXPECT_EQ(saved("Repeated"), "LevelTypeMonthly 40 22 28 7 0 Yes");
    // On the 28th no interval is open. The unlock level and the timer are replaced, but the
    // foreign Monday and 2 stay until a window opens.
    EXPECT_EQ(saved("Interval"), "LevelTypeMoreThanOneDay Monday 40 - 2 - 0 No");
    itIs(Date::of(2027, 2, 11));
    state<GameCalendar>().update();
    // On the 11th the interval from 10 to 12 is open, so its dates are written and the foreign
    // weekday goes.
    EXPECT_EQ(saved("Interval"), "LevelTypeMoreThanOneDay 40 10 12 - 0 Yes");
}

TEST_F(CalendarTest, ANewRunForgetsTheOldOne) {
    SPrefs::SetInt("Race_IsClaimed1", 2);
    Gate::SetRank("Race", 7);
    SPrefs::SetInt("Race_Score", 9);
    SPrefs::SetInt("Race_Record", 3);
    // The two flags widen what is deleted. With neither, the score goes but the claims stay; the
    // first also removes claims and rank; the second also removes the record, which otherwise
    // outlives a run.
    Gate::DeleteEventKeys("Race", false, false);
    EXPECT_FALSE(SPrefs::HasKey("Race_Score"));
    EXPECT_TRUE(SPrefs::HasKey("Race_IsClaimed1"));
    Gate::DeleteEventKeys("Race", true, false);
    EXPECT_FALSE(SPrefs::HasKey("Race_IsClaimed1"));
    EXPECT_EQ(Gate::GetRank("Race"), 0);
    EXPECT_TRUE(SPrefs::HasKey("Race_Record"));
    Gate::DeleteEventKeys("Race", true, true);
    EXPECT_FALSE(SPrefs::HasKey("Race_Record"));
}
