// Who the daily player is, and when it plays.
#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

struct SessionTime {
    Date begins, ends;
};

struct PlayerPlan {
    uint64_t seed = 1;
    int days = 60;
    double minutes = 25;  // on an ordinary day; some days are shorter, and some are off
    Date firstDay = Date::of(2026, 12, 1);
    bool buys = false;                    // with the trial store's money
    float reaction = .75f, slips = .03f;  // see Cook

    /// The same plan always has the same sessions.
    std::vector<SessionTime> sessions() const;
    /// Returns the session that goes on or begins after this date, or nothing after the last.
    std::optional<SessionTime> sessionAfter(const Date&) const;
};

}  // namespace vantorel
