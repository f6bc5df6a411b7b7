// Measures the frames of the running game.
#pragma once
#include <memory>

#include "engine/scene/frame_rate.h"
#include "engine/scene/game.h"
#include "meter.h"

/// Call it when the screen is as busy as it should be. It prints the Meter's result and then quits the game.
inline void measureFrames() {
    engine::game().frameEnded.listen([meter = std::make_shared<Meter>()] {
        engine::keepFullFrameRate();
        if (!meter->frame()) engine::game().quit();
    });
}
