// The sounds of the dish harvest.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct HarvestSounds {
    SOUND_CLIPS(HarvestCrateOpens)
};

}  // namespace vantorel
