// The sounds of a level's goals and its clock.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct HudSounds {
    SOUND_CLIPS(LevelStartSound, food_burn_sparkle_down, food_burn_sparkle_up, SingleTimer)
};

}  // namespace vantorel
