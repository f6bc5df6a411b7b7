// The save keys of later modules that the cloud save carries. They are declared here so that it can read them.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct CloudSaveKeys {
    // Daily rewards and achievements.
    SAVE_KEYS(DailyRewardIndexKey, DailyRewardClaimedKey, DailyRewardStreak, DailyRewardClaimedDay,
              DailyRewardCurrentDateKey, DailyRewardNextDateKey, DailyFirst6DaySaved, TodaysRewardID,
              DailyBoosterRewardGenerated, DayStringBoosterReward, MaxContiniousDayPlayed, Achievement)

    // The wheel.
    SAVE_KEYS(FirstTimeFreeSpin, SpinnerTimer, SpinnerTimerLastClaimDate)

    // The shop and its candy store.
    SAVE_KEYS(PurchaseCounter, CandyBoosterStorageLimit, LastUpgradeCost)
};

}  // namespace vantorel
