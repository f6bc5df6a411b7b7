// The save keys of the booster rush.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct BoosterRushKeys {
    SAVE_KEYS(BoosterRushEvent, BoosterRushCurrentCounter, BoosterRushGameplayKey, BoosterRushStartKey,
              BoosterRushCompleteKey)
};

}  // namespace vantorel
