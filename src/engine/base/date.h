// UTC dates and durations. A Date counts ticks of 100 ns since 1 January of year 1, which is how the save stores times.
// Sums and differences stop at the ends of what can be stored, because a save from elsewhere may hold any number.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/limited.h"

namespace engine {

struct Span {
    int64_t ticks = 0;

    static constexpr int64_t Second = 10'000'000;
    static constexpr Span seconds(double s) { return {int64_t(s * double(Second))}; }
    static constexpr Span minutes(double m) { return seconds(m * 60); }
    static constexpr Span hours(double h) { return seconds(h * 3600); }
    static constexpr Span days(double d) { return seconds(d * 86400); }

    constexpr double totalSeconds() const { return double(ticks) / double(Second); }
    constexpr double totalMinutes() const { return totalSeconds() / 60; }
    constexpr double totalHours() const { return totalSeconds() / 3600; }
    constexpr double totalDays() const { return totalSeconds() / 86400; }
    // For 1 day 2:03:04, these return 1, 2, 3 and 4.
    constexpr int wholeDays() const { return int(ticks / (86400 * Second)); }
    constexpr int hour() const { return int(ticks / (3600 * Second) % 24); }
    constexpr int minute() const { return int(ticks / (60 * Second) % 60); }
    constexpr int second() const { return int(ticks / Second % 60); }

    constexpr Span operator+(Span o) const { return {limitedSum<int64_t>(ticks, o.ticks)}; }
    constexpr Span operator-(Span o) const { return {limitedDifference<int64_t>(ticks, o.ticks)}; }
    constexpr auto operator<=>(const Span&) const = default;
};

enum class Weekday { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

struct Date {
    int64_t ticks = 0;

    static Date of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static Date now();  // reads the device's clock; game code uses the Clock instead
    static Date fromUnix(int64_t seconds);
    static int daysInMonth(int year, int month);
    /// Accepts "2026-12-26", "2026-12-26T10:00", "2026-12-26 10:00:30.5Z" and "12/26/2026 10:00:30".
    static std::optional<Date> parse(std::string_view);

    int year() const;
    int month() const;  // 1 to 12
    int day() const;    // 1 to 31
    int hour() const { return sinceMidnight().hour(); }
    int minute() const { return sinceMidnight().minute(); }
    int second() const { return sinceMidnight().second(); }
    int dayOfYear() const;
    Weekday weekday() const;
    Date midnight() const { return {ticks - sinceMidnight().ticks}; }
    Span sinceMidnight() const { return {ticks % (86400 * Span::Second)}; }
    int64_t unixSeconds() const;
    Date addMonths(int) const;  // the 31st becomes the shorter month's last day

    /// Formats the date as "MM/dd/yyyy HH:mm:ss" in every locale. The save uses this format.
    std::string text() const;
    /// Replaces yyyy, MM, MMM, dd, ddd, HH, hh, mm, ss and tt in the pattern, and copies all other characters.
    std::string text(std::string_view pattern) const;

    constexpr Date operator+(Span s) const { return {limitedSum<int64_t>(ticks, s.ticks)}; }
    constexpr Date operator-(Span s) const { return {limitedDifference<int64_t>(ticks, s.ticks)}; }
    constexpr Span operator-(Date o) const { return {limitedDifference<int64_t>(ticks, o.ticks)}; }
    constexpr auto operator<=>(const Date&) const = default;
};

}  // namespace engine
