// How each kind of reward box looks and moves.
#pragma once
#include "engine/motion/animator.h"
#include "rewards/claim.h"
#include "ui/colour_row.h"
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct RewardBoxLook {
    const char* box;                      // its template
    const char *appears, *idles, *opens;  // the clips of its animator
    SoundClip sound;                      // of the opening
    ColourRow colour = ColourRow::Coral;
    const char* badge = "";
};

RewardBoxLook lookOf(RewardBoxType);

/// Creates a box in its colours, which arrives by itself.
Animator& createRewardBox(RewardBoxType, Object& parent);

}  // namespace vantorel
