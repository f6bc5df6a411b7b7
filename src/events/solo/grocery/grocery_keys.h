// The save keys of the grocery event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct GroceryKeys {
    SAVE_KEYS(IsCurretlyRunningGrossaryEvent, StartDateForGrossaryEvent, GrossaryEventFreshUnlockedKey)
    SAVE_KEYS(GrossaryFood)               // followed by 1 to 5: the stock of one food
    SAVE_KEYS(GrossaryEventCurrentScore)  // the orders filled since the score began at 0
    SAVE_KEYS(GrossaryEventTotalScore)    // the next target
    SAVE_KEYS(GrossaryFirstTimeOpen)      // set when the player has seen the introduction
    SAVE_KEYS(GroceryStartKey, GroceryCompleteKey)
};

}  // namespace vantorel
