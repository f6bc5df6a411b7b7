// The sounds of gifts, boxes and chests.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct RewardSounds {
    SOUND_CLIPS(GiftBoxOpen, GiftBoxGiftGenerated, daily_reward_collect_spk, REDCHEST_BOX_IN, REDCHEST_BOK_BOUNCE,
                REDCHEST_BOK_OPEN_WITH_SPARKLE, REDCHEST__SPARKLE_GO_TO_PANEL, VARU_DELIVERY_BOX_ROUND_MOVEMENT,
                VARU_DELIVERY_TAP_OPEN, spineClapClip)
};

}  // namespace vantorel
