// A wait with a timeout, for answers that may never come.
#pragma once
#include <functional>
#include <utility>

#include "core/vantorel.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// co_await untilOrAtMost(5, [] { return ready(); });    // real seconds
inline Until untilOrAtMost(double seconds, std::function<bool()> condition) {
    double latest = gameClock().realTime + seconds;
    return until([latest, condition = std::move(condition)] { return condition() || gameClock().realTime > latest; });
}

}  // namespace vantorel
