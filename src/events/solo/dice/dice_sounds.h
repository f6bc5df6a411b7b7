// The sounds of the dice event.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct DiceSounds {
    SOUND_CLIPS(DICE_EVENT_BLOCK_MOVE, DICE_EVENT_BOX_FIRST_TIME_OPEN_SPARKLE, DICE_EVENT_DICE_ROLL,
                DICE_EVENT_KEY_ADD_SOUND_SPARKLE, DICE_EVENT_KEY_INSERT_IN_LOCK, DICE_EVENT_KEY_MOVE_IN_LOCK)
};

}  // namespace vantorel
