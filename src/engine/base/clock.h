// The clocks of a run. Only Game::step advances them; with a window, they follow the device's clocks.
#pragma once
#include <cstdint>

#include "engine/base/date.h"
#include "engine/base/holds.h"

namespace engine {

struct Clock {
    static constexpr float FixedStep = 0.02f;  // seconds; some countdowns are measured in these steps

    double time = 0;      // game time in seconds; it runs at `speed` and stops while held
    double realTime = 0;  // seconds since the start, unaffected by speed and holds
    double uptime = 0;    // also counts the device's sleep; unlike the date, the player can't change it
    float delta = 0;      // game time of this frame
    float realDelta = 0;
    float speed = 1;
    uint64_t frame = 0;
    Date utc;  // the device's date

    Holds holds;  // stops game time, for example for a paused level or a prompt
    bool stopped() const { return speed == 0 || holds.held(); }
};

}  // namespace engine
