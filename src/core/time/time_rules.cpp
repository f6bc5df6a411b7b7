#include "core/time/time_rules.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"

namespace vantorel {

bool clockWentBack(Date start, Date now) { return now < start && now.dayOfYear() != start.dayOfYear(); }

bool isExpired(Date end, std::optional<Date> start, Date now) {
    return now >= end || (start && clockWentBack(*start, now));
}

bool isCurrentDay(int64_t stamp, Date now) { return stamp != 0 && Date{stamp}.midnight() == now.midnight(); }

bool isCurrentMonth(int64_t stamp, Date now) {
    return stamp != 0 && Date{stamp}.year() == now.year() && Date{stamp}.month() == now.month();
}

Date startOfWeek(Date date) { return date.midnight() - Span::days((int(date.weekday()) + 6) % 7); }

bool isCurrentWeek(int64_t stamp, Date now) {
    const Date monday = startOfWeek(now);
    return stamp != 0 && monday.ticks <= stamp && stamp < (monday + Span::days(7)).ticks;
}

bool isSavedDayOver(const std::string& saveKey) {
    const std::string stored = SPrefs::GetString(saveKey);
    if (stored.empty()) return true;
    if (const auto last = Date::parse(stored)) return GameUtilities::Now().midnight() > last->midnight();
    SPrefs::DeleteKey(saveKey);
    return true;
}

}  // namespace vantorel
