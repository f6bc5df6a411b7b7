// The save keys of the boosters that the player has unlocked.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct BoosterKeys {
    SAVE_KEYS(UnlockedMagicBooster, UnlockedCandy, UnlockedNoBurn, UnlockedInstaCook, UnlockedInstaServe, UnlockedTwoX)
};

}  // namespace vantorel
