// The save keys of the flower event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct FlowerKeys {
    SAVE_KEYS(IsCurretlyRunningEventFlower, StartDateForFlowerEvent, TotalFlowersInDB, FlowerEventFreshUnlockedKey)
    SAVE_KEYS(IsFlowerGiftCollected)   // followed by the gift's index: 1 when it was collected
    SAVE_KEYS(IdleStateOfFlowerPlant)  // the index of the last painted stage; absent when none is painted
    SAVE_KEYS(FlowerEventStart)        // set when the player has seen the introduction
    SAVE_KEYS(FlowerStartKey, FlowerCompleteKey)
};

}  // namespace vantorel
