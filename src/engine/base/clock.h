// Time of a run. Only the frame step moves it; a window's frames then follow the device's own clocks.
#pragma once
#include <cstdint>

#include "engine/base/date.h"
#include "engine/base/holds.h"

namespace engine {

struct Clock {
    static constexpr float FixedStep = 0.02f;  // the constant that some old countdowns are measured in

    double time = 0;      // game time: stands still while held, runs at `speed`
    double realTime = 0;  // since the start, as a watch tells it
    double uptime = 0;    // the same with the device's sleep; nobody can set it, as they can the date
    float delta = 0;      // game time of this frame
    float realDelta = 0;
    float speed = 1;
    uint64_t frame = 0;
    Date utc;  // the device's date

    Holds holds;  // a paused level, a highlight, a prompt: each holds time for itself
    bool stopped() const { return speed == 0 || holds.held(); }
};

}  // namespace engine
