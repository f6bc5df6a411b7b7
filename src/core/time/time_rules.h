// When a stored timer is over, and what counts as this day or this week.
#pragma once
#include <cstdint>
#include <optional>

#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

/// The clock was set back to an earlier day since the timer started: it counts as over.
bool clockWentBack(Date start, Date now);
/// For every timer, however it is stored.
bool isExpired(Date end, std::optional<Date> start, Date now);

// Stamps are ticks; 0 stands for never.
bool isCurrentDay(int64_t stamp, Date now);
bool isCurrentMonth(int64_t stamp, Date now);
/// From Sunday to Sunday; on a Sunday the week before it still counts, so that a day never stands alone.
bool isCurrentWeek(int64_t stamp, Date now);

}  // namespace vantorel
