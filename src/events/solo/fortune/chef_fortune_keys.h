// The save keys of the chef's fortune.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct ChefFortuneKeys {
    SAVE_KEYS(IsCurretlyRunningVaruFortuneEvent, VaruFortuneEvent, StartDateForVaruFortuneEvent, VaruFortuneCapCounter,
              VaruFortuneChestBoosterCounter, VaruFortuneChestSpoonCounter, VaruFortuneSpoonBuy, VaruFortuneBoosterBuy,
              VaruFortuneEventFreshUnlockedKey)
    SAVE_KEY_NAMED(VaruFortuneChestCounter, "VaruFortuneCurrentChestCounter")
    SAVE_KEYS(VaruFortuneData)                   // the record
    SAVE_KEYS(VaruFortuneEventBoardLastSetDate)  // the end of its period
    SAVE_KEYS(VaruFortuneIntroductionDue)        // true until the player has seen this period's introduction
    SAVE_KEYS(VaruFortuneStartKey)
    SAVE_KEYS(VaruFortuneCompleteKey)  // followed by the board's name
};

}  // namespace vantorel
