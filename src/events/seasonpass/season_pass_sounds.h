// The sounds of the season passes.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct SeasonPassSounds {
    SOUND_CLIPS(COOKPASS_RIGHT_TICK)
};

}  // namespace vantorel
