// The save keys of the dice event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct DiceKeys {
    SAVE_KEYS(IsCurretlyRunningEventDice, StartDateForDiceEvent, DiceSpoonCount)
};

}  // namespace vantorel
