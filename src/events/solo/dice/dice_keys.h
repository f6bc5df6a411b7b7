// The save keys of the dice event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct DiceKeys {
    SAVE_KEYS(IsCurretlyRunningEventDice, StartDateForDiceEvent, DiceSpoonCount, DiceEventFreshUnlockedKey)
    SAVE_KEYS(DiceEventBoardData, DiceEventBoardLastSetDate, DiceEventPlayerPosition)
    SAVE_KEYS(DiceSpoonPurchases)                             // "TRANSACTION SPOONS" for each purchase
    SAVE_KEYS(DiceSpoonsSpent)                                // how many of these spoons
    SAVE_KEYS(DiceSpoonsInHand)                               // how many of these spoons DiceSpoonCount includes
    SAVE_KEYS(DiceSpoonsBought, DiceSpoonsBoughtBetweenRuns)  // earlier versions kept their number
};

}  // namespace vantorel
