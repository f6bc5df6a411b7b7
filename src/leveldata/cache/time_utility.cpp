/*
 * Derives week numbers from a date's weekday, where Sunday is 0, and its day of the year or month.
 */
#include "leveldata/cache/time_utility.h"

namespace vantorel {

int TimeUtility::GetWeeekNumber(Date date) {
    const int daysBeforeNewYear = int(Date::of(date.year(), 1, 1).weekday());
    // If 1 January is a Wednesday (3), 4 January gives (3 + 3) / 7 + 1 = 1, and Sunday the 5th
    // gives 2.
    return (date.dayOfYear() - 1 + daysBeforeNewYear) / 7 + 1;
}

int TimeUtility::GetWeekNumberOfMonth(Date date) {
    // Steps back 0 days from a Monday (1) and 6 from a Sunday (0).
    const Date monday = date - Span::days((int(date.weekday()) + 6) % 7);
    return (monday.day() - 1) / 7 + 1;
}

}  // namespace vantorel
