/*
 * Converts between tick counts and calendar dates, and reads and writes dates as text. The
 * calendar work is left to std::chrono: a Date becomes a day there by way of dayOf, and dateOf
 * turns a day back into ticks at its midnight. The time of day travels separately, as a Span that
 * is added at the end.
 */
#include "engine/base/date.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>

namespace engine {

namespace {

using namespace std::chrono;
using Ticks = duration<int64_t, std::ratio<1, Span::Second>>;

constexpr sys_days FirstDay{year{1} / 1 / 1};
// The ticks from year 1 to 1970. FirstDay lies before the epoch of sys_days, so its negative
// offset is negated here.
constexpr int64_t UnixStart = Ticks(-FirstDay.time_since_epoch()).count();
constexpr std::array Months{"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
constexpr std::array Weekdays{"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};

// Drops the time of day: 36 hours of ticks give day 1, which is 2 January of year 1.
sys_days dayOf(Date date) { return FirstDay + floor<days>(Ticks(date.ticks)); }
year_month_day calendar(Date date) { return dayOf(date); }
Date dateOf(sys_days day) { return {Ticks(day - FirstDay).count()}; }

// Writes 7 with width 2 as "07". The min keeps the unsigned subtraction from wrapping when the
// number is wider than asked; such a number is written in full.
std::string padded(int number, size_t width) {
    std::string digits = std::to_string(number);
    return std::string(width - std::min(width, digits.size()), '0') + digits;
}

/// Consumes a string from left to right.
struct Reader {
    std::string_view rest;

    bool take(char c) {
        if (!rest.starts_with(c)) return false;
        rest.remove_prefix(1);
        return true;
    }
    // Takes at most `most` digits and fails if there are fewer than `least`. The digits are
    // consumed even then, so a caller must give up after a failure.
    bool number(int& value, size_t least, size_t most) {
        size_t digits = 0;
        value = 0;
        for (; digits < most && digits < rest.size() && rest[digits] >= '0' && rest[digits] <= '9'; digits++)
            value = value * 10 + rest[digits] - '0';
        rest.remove_prefix(digits);
        return digits >= least;
    }
    // Adds to `ticks`, which must start at 0. The first digit counts 1,000,000 ticks, so ".5" adds
    // 5,000,000. After seven digits the unit is 0, and further digits are consumed without effect.
    bool fraction(int64_t& ticks) {
        size_t digits = 0;
        for (int64_t unit = Span::Second / 10; digits < rest.size() && rest[digits] >= '0' && rest[digits] <= '9';
             digits++, unit /= 10)
            ticks += (rest[digits] - '0') * unit;
        rest.remove_prefix(digits);
        return digits > 0;
    }
};

}  // namespace

// Months and days out of range carry over: month 14 of 2026 is February 2027, and day 0 is the
// last day of the month before.
Date Date::of(int year, int month, int day, int hour, int minute, int second) {
    year_month first = std::chrono::year(year) / 1 + months(month - 1);
    return dateOf(sys_days(first / 1) + days(day - 1)) +
           Span{(int64_t(hour) * 3600 + int64_t(minute) * 60 + second) * Span::Second};
}

Date Date::now() { return {UnixStart + duration_cast<Ticks>(system_clock::now().time_since_epoch()).count()}; }

Date Date::fromUnix(int64_t seconds) {
    // Clamping comes before the multiplication, which could overflow for an arbitrary number of
    // seconds.
    constexpr int64_t First = -UnixStart / Span::Second, Last = 253'402'300'799;  // the years 1 to 9999
    return {UnixStart + std::clamp(seconds, First, Last) * Span::Second};
}

int64_t Date::unixSeconds() const {
    // Rounds down, so half a second before 1970 gives -1 and not 0.
    return floor<std::chrono::seconds>(Ticks(limitedDifference<int64_t>(ticks, UnixStart))).count();
}

// The month must be 1 to 12.
int Date::daysInMonth(int year, int month) { return int(unsigned((std::chrono::year(year) / month / last).day())); }

std::optional<Date> Date::parse(std::string_view text) {
    Reader in{text};
    int year, month, day, hour = 0, minute = 0, second = 0;
    int64_t fraction = 0;
    // A slash among the first three characters means that the month comes first, as in "1/2/2026"
    // or "12/26/2026".
    bool slashes = text.substr(0, 3).find('/') != text.npos;
    if (slashes
            ? !(in.number(month, 1, 2) && in.take('/') && in.number(day, 1, 2) && in.take('/') && in.number(year, 4, 4))
            : !(in.number(year, 4, 4) && in.take('-') && in.number(month, 2, 2) && in.take('-') &&
                in.number(day, 2, 2)))
        return {};
    if (in.take('T') || in.take(' ')) {
        if (!in.number(hour, 1, 2) || !in.take(':') || !in.number(minute, 2, 2)) return {};
        if (in.take(':') && !in.number(second, 2, 2)) return {};
        if (in.take('.') && !in.fraction(fraction)) return {};
        in.take('Z');
    }
    // Text left over makes the date invalid, for example an offset such as "+02:00". ok() rejects
    // days that the month lacks, such as 30 February.
    bool right = in.rest.empty() && year > 0 && (std::chrono::year(year) / month / day).ok() && hour < 24 &&
                 minute < 60 && second < 60;
    if (!right) return {};
    return of(year, month, day, hour, minute, second) + Span{fraction};
}

int Date::year() const { return int(calendar(*this).year()); }
int Date::month() const { return int(unsigned(calendar(*this).month())); }
int Date::day() const { return int(unsigned(calendar(*this).day())); }
int Date::dayOfYear() const { return int((dayOf(*this) - sys_days(calendar(*this).year() / 1 / 1)).count()) + 1; }
// c_encoding counts from Sunday as 0, as Weekday and the Weekdays array do.
Weekday Date::weekday() const { return Weekday(std::chrono::weekday(dayOf(*this)).c_encoding()); }

Date Date::addMonths(int count) const {
    year_month_day moved = calendar(*this) + months(count);
    // Adding months leaves the day number alone, so 31 January 2024 plus one month is first 31
    // February, then 29 February.
    if (!moved.ok()) moved = moved.year() / moved.month() / last;
    return dateOf(moved) + sinceMidnight();
}

std::string Date::text() const { return text("MM/dd/yyyy HH:mm:ss"); }

std::string Date::text(std::string_view pattern) const {
    // The first matching code wins, so a longer code must stand before its own beginning: yyyy
    // before yy, MMM before MM, ddd before dd. For hh, hour 0 gives 12 and hour 13 gives 1.
    const std::pair<std::string_view, std::string> parts[] = {
        {"yyyy", padded(year(), 4)}, {"yy", padded(year() % 100, 2)},           {"MMM", Months[size_t(month() - 1)]},
        {"MM", padded(month(), 2)},  {"ddd", Weekdays[size_t(weekday())]},      {"dd", padded(day(), 2)},
        {"HH", padded(hour(), 2)},   {"hh", padded((hour() + 11) % 12 + 1, 2)}, {"mm", padded(minute(), 2)},
        {"ss", padded(second(), 2)}, {"tt", hour() < 12 ? "AM" : "PM"},
    };
    std::string text;
    while (!pattern.empty()) {
        size_t taken = 1;
        std::string written(1, pattern[0]);
        for (const auto& [code, value] : parts)
            if (pattern.starts_with(code)) {
                taken = code.size();
                written = value;
                break;
            }
        text += written;
        pattern.remove_prefix(taken);
    }
    return text;
}

}  // namespace engine
