/*
 * Keeps one deadline in real time per Game: requests can only extend it, and a request for 0
 * seconds covers the present frame.
 */
#include "engine/scene/frame_rate.h"

#include <algorithm>

#include "engine/scene/game.h"

namespace engine {

namespace {
struct FrameRate {
    double fullUntil = 0;  // real time
};
}  // namespace

void keepFullFrameRate(double seconds) {
    double& until = state<FrameRate>().fullUntil;
    until = std::max(until, gameClock().realTime + seconds);
}

bool isFullFrameRate() { return gameClock().realTime <= state<FrameRate>().fullUntil; }

}  // namespace engine
