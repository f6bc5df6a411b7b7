/*
 * Compares dates with fixed tables: texts are parsed and written back, dates become week days and
 * Unix seconds and return, months are added, and patterns are filled in. A date is a count of
 * ticks from the first day of year 1, so results can be compared exactly. Many cases sit at
 * borders such as leap days, year ends and the ends of int64_t.
 */
#include "engine/base/date.h"

#include <gtest/gtest.h>

#include <limits>

using namespace engine;

TEST(Date, TextsAreRead) {
    struct Case {
        const char *text, *stored;
    };
    for (auto [text, stored] : std::initializer_list<Case>{{"2026-12-26", "12/26/2026 00:00:00"},
                                                           {"2026-12-26T10:00", "12/26/2026 10:00:00"},
                                                           {"2026-12-26 10:00:30.5Z", "12/26/2026 10:00:30"},
                                                           {"12/26/2026 10:00:30", "12/26/2026 10:00:30"},
                                                           {"2/3/2026 1:05:00", "02/03/2026 01:05:00"},
                                                           {"2024-02-29", "02/29/2024 00:00:00"},
                                                           {"0001-01-01", "01/01/0001 00:00:00"},
                                                           {"9999-12-31 23:59:59", "12/31/9999 23:59:59"}}) {
        auto date = Date::parse(text);
        ASSERT_TRUE(date) << text;
        EXPECT_EQ(date->text(), stored);
    }
    // The text form above drops the fraction, so the ticks are needed to see that half a second
    // was kept.
    EXPECT_EQ(Date::parse("2026-12-26 10:00:30.5Z")->ticks % Span::Second, Span::Second / 2);
    // Parsing takes the whole text or nothing, so a trailing blank or a bare "T" is refused. 1900
    // has no 29 February, as it divides by 100 but not by 400.
    for (const char* wrong :
         {"", "soon", "2026", "2026-13-01", "2026-02-29", "1900-02-29", "26/12/2026", "2026-12-26T", "2026-12-26 24:00",
          "2026-12-26 10:60", "2026-12-26 10:00:30.", "2026-12-26 10:00 ", "0000-01-01", "2026-12-26x"})
        EXPECT_FALSE(Date::parse(wrong)) << wrong;
}

TEST(Date, KnowsTheCalendar) {
    struct Case {
        Date date;
        int dayOfYear;
        Weekday weekday;
        int64_t unixSeconds;
    };
    // The second before 1970 is -1, so negative counts must lead to the day before and not be cut
    // towards zero.
    for (auto [date, dayOfYear, weekday, unixSeconds] :
         {Case{Date::of(1970, 1, 1), 1, Weekday::Thursday, 0},
          Case{Date::of(1969, 12, 31, 23, 59, 59), 365, Weekday::Wednesday, -1},
          Case{Date::of(2000, 2, 29), 60, Weekday::Tuesday, 951782400},
          Case{Date::of(2024, 12, 31, 23, 59, 59), 366, Weekday::Tuesday, 1735689599},
          Case{Date::of(2026, 12, 26, 10), 360, Weekday::Saturday, 1798279200}}) {
        EXPECT_EQ(date.dayOfYear(), dayOfYear) << date.text();
        EXPECT_EQ(date.weekday(), weekday) << date.text();
        EXPECT_EQ(date.unixSeconds(), unixSeconds) << date.text();
        EXPECT_EQ(Date::fromUnix(unixSeconds), date) << date.text();
    }
    // Seconds beyond the calendar end at its first or last whole second instead of overflowing.
    EXPECT_EQ(Date::fromUnix(std::numeric_limits<int64_t>::max()).text(), "12/31/9999 23:59:59");
    EXPECT_EQ(Date::fromUnix(std::numeric_limits<int64_t>::min()).text(), "01/01/0001 00:00:00");
    EXPECT_EQ(Date::of(1, 1, 1).ticks, 0);
    // 719162 days of 86400 seconds, at ten million ticks a second.
    EXPECT_EQ(Date::of(1970, 1, 1).ticks, 621355968000000000);
    EXPECT_EQ(Date::daysInMonth(2024, 2), 29);
    EXPECT_EQ(Date::daysInMonth(2100, 2), 28);
}

TEST(Date, MonthsEndWhereTheyEnd) {
    struct Case {
        const char* from;
        int months;
        const char* to;
    };
    // A day that the target month lacks becomes its last day, while the time of day stays.
    // Thirteen months back from January 2026 crosses two year ends, to December 2024.
    for (auto [from, months, to] : std::initializer_list<Case>{{"2026-01-31 08:30", 1, "2026-02-28 08:30"},
                                                               {"2024-01-31", 1, "2024-02-29"},
                                                               {"2026-12-31", 2, "2027-02-28"},
                                                               {"2026-03-31", -1, "2026-02-28"},
                                                               {"2026-01-15", -13, "2024-12-15"},
                                                               {"2024-02-29", 12, "2025-02-28"}})
        EXPECT_EQ(Date::parse(from)->addMonths(months), Date::parse(to)) << from;
}

TEST(Date, ArithmeticStopsAtItsLimits) {
    constexpr Date Earliest{std::numeric_limits<int64_t>::min()}, Latest{std::numeric_limits<int64_t>::max()};
    EXPECT_EQ(Latest + Span::days(1), Latest);
    EXPECT_EQ(Earliest - Span::days(1), Earliest);
    // The true difference, 2^64 - 1, does not fit into int64_t, so it stops at the largest value.
    EXPECT_EQ((Latest - Earliest).ticks, Latest.ticks);
    EXPECT_EQ((Earliest - Latest).ticks, Earliest.ticks);
    EXPECT_LT(Earliest.unixSeconds(), 0);
}

TEST(Date, PatternsAreFilledIn) {
    Date evening = Date::of(2026, 3, 7, 21, 4, 5);
    EXPECT_EQ(evening.text("ddd dd MMM yyyy, hh:mm:ss tt"), "Sat 07 Mar 2026, 09:04:05 PM");
    EXPECT_EQ(evening.text("yyyy-MM-ddTHH:mm"), "2026-03-07T21:04");
    // The twelve-hour clock writes hour 0 as 12 AM and hour 12 as 12 PM.
    EXPECT_EQ(evening.midnight().text("hh tt"), "12 AM");
    EXPECT_EQ((evening.midnight() + Span::hours(12)).text("hh tt"), "12 PM");
}
