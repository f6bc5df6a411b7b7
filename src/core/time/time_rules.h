// Decides when a stored timer has expired, and what counts as the current day, week or month.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

/// True when the clock was set back to a day before the timer started. Such a timer counts as expired.
bool clockWentBack(Date start, Date now);
/// The rule for all timers, whatever their stored format.
bool isExpired(Date end, std::optional<Date> start, Date now);

// A timestamp is in ticks, and 0 means never.
bool isCurrentDay(int64_t stamp, Date now);
bool isCurrentMonth(int64_t stamp, Date now);
/// A week begins on Monday.
Date startOfWeek(Date);
bool isCurrentWeek(int64_t stamp, Date now);

/// Returns whether the day is over. One that is still to come can't be right once the date is sure: the clock was ahead
/// when it was stored.
bool isDayOver(Date);
/// Returns whether the day of the saved date is over, or there is none. Deletes a value that isn't a date.
bool isSavedDayOver(const std::string& saveKey);

}  // namespace vantorel
