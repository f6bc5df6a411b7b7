// The save keys of the gift for a player who comes back.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct WelcomeBackKeys {
    SAVE_KEYS(lastWelcomeBackRewardDay, lastWelcomeBackRewardDate, lastWelcomeBackRewardDate_StartTime)
};

}  // namespace vantorel
