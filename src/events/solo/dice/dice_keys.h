// The save keys of the dice event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct DiceKeys {
    SAVE_KEYS(IsCurretlyRunningEventDice, StartDateForDiceEvent, DiceSpoonCount, DiceEventFreshUnlockedKey)
    SAVE_KEYS(DiceEventBoardData, DiceEventBoardLastSetDate, DiceEventPlayerPosition)
    SAVE_KEYS(DiceSpoonsBoughtBetweenRuns)  // the next run adds them to its spoons
};

}  // namespace vantorel
