// The save keys of the chef's fortune.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct ChefFortuneKeys {
    SAVE_KEYS(IsCurretlyRunningVaruFortuneEvent, VaruFortuneEvent, StartDateForVaruFortuneEvent, VaruFortuneCapCounter,
              VaruFortuneChestBoosterCounter, VaruFortuneChestSpoonCounter, VaruFortuneSpoonBuy, VaruFortuneBoosterBuy,
              VaruFortuneData)
    SAVE_KEY_NAMED(VaruFortuneChestCounter, "VaruFortuneCurrentChestCounter")
};

}  // namespace vantorel
