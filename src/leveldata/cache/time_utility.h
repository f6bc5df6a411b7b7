// Week numbers.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

struct TimeUtility {
    /// Weeks start on Sunday, and week 1 is the one with 1 January.
    static int GetWeeekNumber(Date);
    /// Compares only the week numbers, not the years.
    static bool IsInTheSameWeek(Date a, Date b) { return GetWeeekNumber(a) == GetWeeekNumber(b); }
    /// Counts from 1 at the month's first Monday. The days before it belong to the previous month's last week.
    static int GetWeekNumberOfMonth(Date);
};

}  // namespace vantorel
