// The save keys of the player's progress through levels and trucks.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct ProgressKeys {
    SAVE_KEYS(KeysOfLevels, AllTruckCompleted, FirstTimeUnlockedLevel, TotalPlayedLevel, IsTruck1LevelsCompleted,
              AutoIncrementLevel, GameLevelFailCount, FullScreenAdsCounter)

    // Levels won in a row.
    SAVE_KEYS(StreakCount, MaxStreakCount)
    static constexpr int MinStreakCount = 5;
};

}  // namespace vantorel
