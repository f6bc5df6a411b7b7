// The save keys and the pacing of advertisements.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct AdKeys {
    SAVE_KEYS(TimeGapForIntersitalAd, AdsDisplayTimer, AdToggle, TotalAdImpression, TotalRewardWatchedCounter,
              AdWordEvent, FirstLevelStartEvent)
    SAVE_KEYS(DailyTaskKeyWatchAD1)  // the daily task of watching ads creates it, and each reward adds 1
    SAVE_KEYS(isAdShowedKey)         // true once the player has seen an interstitial

    static constexpr int ShowInterstatialAdAfterLevel = 2;

    // In seconds.
    static constexpr int ShowInterstatialAdAfterTime = 300;
    static constexpr int LoadInterstatialAdAtTime = 240;
    static constexpr int LoadInterstatialAdAtTimeFor5Min = 540;
    static constexpr int ShowInterstatialAdAtTimeFor5Min = 600;
};

}  // namespace vantorel
