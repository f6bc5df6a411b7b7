// The sounds of the kitchen's stations.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct StationSounds {
    SOUND_CLIPS(FoodCommonTap, common_row_food_tap, Pick1, Pick2, Pick3, Pick4, Pick5, Pick6, CreamAdd, CreamAddCommon1,
                CreamAddCommon2, CreamAddCommon3, ExtraItemAdd, DustbinThrow, FoodReadyBell, FoodBurn)
};

}  // namespace vantorel
