// The sounds of the boosters.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct BoosterSounds {
    SOUND_CLIPS(SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE, ALL_CUSTOMER_MAGIC_BOOSTER_SPARKLE, BOOSTER_IMAGE_APPEAR,
                BOOSTER_IMAGE_SPARKLE, BOOSTER_TEXT_SPARKLE)
};

}  // namespace vantorel
