// The sounds of the kitchen's stations.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct StationSounds {
    SOUND_CLIPS(ExtraItemAdd, DustbinThrow, FoodReadyBell, FoodBurn)
};

}  // namespace vantorel
