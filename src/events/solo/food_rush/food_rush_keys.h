// The save keys of the food rush.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct FoodRushKeys {
    SAVE_KEYS(FoodRushData, TotalCustomerServed, TotalFoodRushChestCollect, FoodRushAutoOpenOnce)
    SAVE_KEYS(FoodRushStartByteBrewKey, FoodRushCompleteByteBrewKey)
};

}  // namespace vantorel
