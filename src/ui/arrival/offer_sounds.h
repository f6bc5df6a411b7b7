// The sounds of offers and announcements.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct OfferSounds {
    SOUND_CLIPS(OFFER_POPUP_SPARKLE)
};

}  // namespace vantorel
