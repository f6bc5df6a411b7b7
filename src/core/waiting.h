// Waits with a timeout, for what may never come.
#pragma once
#include <functional>
#include <utility>

#include "core/vantorel.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// co_await untilOrAtMost(5, [] { return ready(); });    // real seconds
inline Until untilOrAtMost(double seconds, std::function<bool()> condition) {
    double latest = gameClock().realTime + seconds;
    return until([latest, condition = std::move(condition)] { return condition() || gameClock().realTime > latest; });
}

/// Waits until the pictures and texts of the object and all inside it can be shown without delay. Switch it on first.
inline Until untilPrepared(Object& top, double mostSeconds = 2) {
    state<Scenes>().prepareTree(top);
    return untilOrAtMost(mostSeconds, [] { return !state<Scenes>().isPreparing(); });
}

}  // namespace vantorel
