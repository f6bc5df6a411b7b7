// The sounds of the wheel.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct WheelSounds {
    SOUND_CLIPS(WheelSpin)
};

}  // namespace vantorel
