// Counts the dishes of the running level for the dish harvest. They are stored only when the level is won.
#pragma once
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

/// state<HarveshCollectGamplay>()
struct HarveshCollectGamplay {
    int DishGameplayCollect = 0;
    bool IsDishHarvestRunning = false;  // as it was when the level's first dish was served
    bool IsDishInitDone = false;        // that dish has been served

    /// Counts dishes. The other kinds belong to the cooking harvest, which never runs.
    void CollectForHarvestEvent(MyHarvestType, int Amount);
    /// Adds the dishes to the week's progress, and lets a ticket fly to the harvest's button on the map.
    void StoreCollectedDataInDB() const;
    void DishResetDataVariables() { *this = {}; }
};

/// Counts in all levels, and warns before the dishes of a level are lost.
void countHarvestDishes();

}  // namespace vantorel
