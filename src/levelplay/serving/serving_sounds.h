// The sounds of serving a customer.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct ServingSounds {
    SOUND_CLIPS(food_serve_tap, common_empty_tap, FoodGiveSparkle, TipCoins, Combo1, Combo2, Combo3)
};

}  // namespace vantorel
