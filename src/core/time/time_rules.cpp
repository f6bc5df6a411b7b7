/*
 * Compares stored dates and tick stamps with the current date, as plain functions without state of
 * their own. The day checks at the end also ask ServerTimeCheckController whether the date is
 * sure, and isSavedDayOver() reads its date from SPrefs.
 */
#include "core/time/time_rules.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"

namespace vantorel {

// A step back within the same day is tolerated: a timer started at 15:00 goes on at 09:00 of that
// day, but not on the day before.
bool clockWentBack(Date start, Date now) { return now < start && now.dayOfYear() != start.dayOfYear(); }

bool isExpired(Date end, std::optional<Date> start, Date now) {
    // The end itself already counts as expired. Without a start, only the end decides.
    return now >= end || (start && clockWentBack(*start, now));
}

bool isCurrentDay(int64_t stamp, Date now) { return stamp != 0 && Date{stamp}.midnight() == now.midnight(); }

bool isCurrentMonth(int64_t stamp, Date now) {
    // The year is compared too, or last year's March would pass for this one.
    return stamp != 0 && Date{stamp}.year() == now.year() && Date{stamp}.month() == now.month();
}

// Weekdays count from Sunday as 0, so Monday goes back (1 + 6) % 7 = 0 days and Sunday (0 + 6) % 7
// = 6.
Date startOfWeek(Date date) { return date.midnight() - Span::days((int(date.weekday()) + 6) % 7); }

bool isCurrentWeek(int64_t stamp, Date now) {
    const Date monday = startOfWeek(now);
    // The next Monday at midnight is excluded, since it belongs to the following week.
    return stamp != 0 && monday.ticks <= stamp && stamp < (monday + Span::days(7)).ticks;
}

bool isDayOver(Date date) {
    const Date day = date.midnight(), today = GameUtilities::Now().midnight();
    // If tomorrow's date is stored, the day counts as over only when the date is sure. Until then
    // it is left alone.
    return day < today || (today < day && ServerTimeCheckController::isDateSure());
}

bool isSavedDayOver(const std::string& saveKey) {
    const std::string stored = SPrefs::GetString(saveKey);
    if (stored.empty()) return true;
    if (const auto last = Date::parse(stored)) return isDayOver(*last);
    SPrefs::DeleteKey(saveKey);
    return true;
}

}  // namespace vantorel
