// The sounds of won and lost levels, keys and upgrades.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct ProgressSounds {
    SOUND_CLIPS(LevelFail, LevelCompleteSparks, KEY_ADD_SPARKLE, ITEM_UPGRADE)
};

}  // namespace vantorel
