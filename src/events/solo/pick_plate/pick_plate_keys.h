// The save keys of the pick plate event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct PickPlateKeys {
    SAVE_KEYS(IsCurretlyRunningPickPlateEvent)
    SAVE_KEYS(PickPlateTime)      // the last free play
    SAVE_KEYS(PickPlateStartKey)  // the last report of a start
    SAVE_KEYS(PickPlateRestartKey,
              PickPlateRestartCounter)  // when the day's paid runs were last set to 0, and how many
    SAVE_KEYS(PickPlateUnusedPrice)     // diamonds that were paid for plates whose lids nobody has touched yet
};

}  // namespace vantorel
