// The save keys of the dice event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct DiceKeys {
    SAVE_KEYS(IsCurretlyRunningEventDice, StartDateForDiceEvent, DiceSpoonCount, DiceEventFreshUnlockedKey)
    SAVE_KEYS(DiceEventBoardData, DiceEventBoardLastSetDate, DiceEventPlayerPosition)
    SAVE_KEYS(DiceSpoonsBought)             // in this run. What is left of them stays for the next one
    SAVE_KEYS(DiceSpoonsBoughtBetweenRuns)  // the next run adds them to its spoons
};

}  // namespace vantorel
