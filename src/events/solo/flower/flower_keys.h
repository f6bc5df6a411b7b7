// The save keys of the flower event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct FlowerKeys {
    SAVE_KEYS(IsCurretlyRunningEventFlower, StartDateForFlowerEvent, TotalFlowersInDB)
};

}  // namespace vantorel
