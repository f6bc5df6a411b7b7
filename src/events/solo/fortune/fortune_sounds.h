// The sounds of the chef's fortune.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct FortuneSounds {
    SOUND_CLIPS(FortuneChestOpens, FortuneBalloonFlies)
};

}  // namespace vantorel
