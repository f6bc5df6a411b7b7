// The save keys of the pick plate event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct PickPlateKeys {
    SAVE_KEYS(IsCurretlyRunningPickPlateEvent)
};

}  // namespace vantorel
