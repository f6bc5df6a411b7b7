// Keeps a hasty second tap from claiming what the player has just asked to double.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/game.h"

namespace vantorel {

/// The buttons of a popup share one.
class TapGuard {
public:
    /// Returns false for a tap that follows an accepted one within a second.
    bool accepts() {
        constexpr double Pause = 1;
        const double now = game().clock.realTime;
        if (now < next_) return false;
        next_ = now + Pause;
        return true;
    }

private:
    double next_ = 0;
};

}  // namespace vantorel
