// The sounds of the grocery event.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct GrocerySounds {
    SOUND_CLIPS(TROLLY_IN, TROLLY_OBJECT_PLACE)
};

}  // namespace vantorel
