#include "core/time/time_rules.h"

namespace vantorel {

bool clockWentBack(Date start, Date now) { return now < start && now.dayOfYear() != start.dayOfYear(); }

bool isExpired(Date end, std::optional<Date> start, Date now) {
    return now >= end || (start && clockWentBack(*start, now));
}

bool isCurrentDay(int64_t stamp, Date now) { return stamp != 0 && Date{stamp}.midnight() == now.midnight(); }

bool isCurrentMonth(int64_t stamp, Date now) {
    return stamp != 0 && Date{stamp}.year() == now.year() && Date{stamp}.month() == now.month();
}

bool isCurrentWeek(int64_t stamp, Date now) {
    const int weekday = int(now.weekday());
    const Date start = now.midnight() - Span::days(weekday == 0 ? 7 : weekday);
    const Date end = now.midnight() + Span::days(weekday == 0 ? 1 : 7 - weekday);
    return stamp != 0 && start.ticks <= stamp && stamp <= end.ticks;
}

}  // namespace vantorel
