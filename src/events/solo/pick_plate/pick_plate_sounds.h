// The sounds of the pick plate event.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct PickPlateSounds {
    SOUND_CLIPS(PICKPLATE_LID_OPEN, PICKPLATE_LID_TAP_1)
};

}  // namespace vantorel
