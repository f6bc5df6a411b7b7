/*
 * Turns by 30 degrees per second of real time, a full turn in 12 seconds, and keeps the angle
 * below 360.
 */
#include "ui/effects/rotator_z.h"

#include <cmath>

#include "engine/scene/game.h"
#include "engine/scene/object.h"

namespace vantorel {

DEFINE_COMPONENT(RotatorZ)

void RotatorZ::onUpdate(float) {
    constexpr float DegreesPerSecond = 30;
    object().rotation = std::fmod(object().rotation + DegreesPerSecond * gameClock().realDelta, 360.f);
}

}  // namespace vantorel
