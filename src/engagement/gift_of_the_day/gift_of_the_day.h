// The gift of the day: one free booster for each calendar day (UTC). Its card in the shop is
// DailyBoosterRewardController.
#pragma once
#include "core/vantorel.h"
#include "rewards/claim.h"

namespace vantorel {

class GiftOfTheDay {
public:
    static bool CanCollectRewardToday();
    /// Returns today's booster, which is drawn at the first call of the day.
    static RewardDataType GetReward();
    /// Pays today's booster, which flies from this object. Returns null if it is already taken.
    static Shown CollectTodaysReward(Ref<Object> flyFrom);
};

}  // namespace vantorel
