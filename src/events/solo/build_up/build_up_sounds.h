// The sounds of the build-up event's street.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct BuildUpSounds {
    SOUND_CLIPS(BuildUpClean, BuildUpBuilt)
};

}  // namespace vantorel
