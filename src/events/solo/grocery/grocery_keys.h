// The save keys of the grocery event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct GroceryKeys {
    SAVE_KEYS(IsCurretlyRunningGrossaryEvent, StartDateForGrossaryEvent)
};

}  // namespace vantorel
