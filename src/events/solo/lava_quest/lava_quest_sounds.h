// The sounds of the lava quest.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct LavaQuestSounds {
    SOUND_CLIPS(lavaQuestWhoosh, lavaQuestMoveFrame, lavaQuestFallInPit)
};

}  // namespace vantorel
