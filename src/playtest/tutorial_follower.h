// The part of a bot that does what a tutorial asks, by looking at the overlay alone.
#pragma once
#include <optional>

#include "core/vantorel.h"
#include "engine/base/math.h"

namespace vantorel {

class TutorialFollower {
public:
    /// Call it in every frame. Returns true while a tutorial is on, and the bot must not tap anything else.
    bool step(float reaction);

    /// True while a tutorial runs or an optional hint is shown. The map's idle hint doesn't count.
    static bool isTutorialOn();

private:
    static std::optional<Vec2> pointedAt();

    bool isPressing_ = false;
    int quickTaps_ = 0;  // still to come in this series
    float waited_ = 0;   // real seconds since the last tap, or since there was nothing to tap
};

}  // namespace vantorel
