// The save keys of the dish harvest.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct HarvestKeys {
    SAVE_KEYS(ActiveHarvesType, ActiveDishSubHarvestType, HarvestCurrentProgress, HarvestActiveCellID,
              BoosterHarvestActiveCellID, SpoonHarvestActiveCellID, lastHarvestEndDate, BoosterDishHarvestPurchaseDate,
              SpoonDishHarvestPurchaseDate, DishHarvestFirstTimePlay, DishHarvestActiveStatus,
              CookingHarvestActiveStatus, DishHarvestEvent, cookingHarvestSaveData, HarvestUnlockPanelShowen)
    SAVE_KEYS(DisHarvestStartKey, DishHarvestCompleteKey)  // when the start and the completion were last reported
};

}  // namespace vantorel
