// The save keys of advertisements.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct AdKeys {
    SAVE_KEYS(TimeGapForIntersitalAd, AdsDisplayTimer, AdToggle, TotalAdImpression, TotalRewardWatchedCounter,
              AdWordEvent, FirstLevelStartEvent)
    SAVE_KEYS(DailyTaskKeyWatchAD1)  // the daily task of watching ads creates it, and each reward adds 1
    SAVE_KEYS(isAdShowedKey)         // true once the player has seen an interstitial
};

}  // namespace vantorel
