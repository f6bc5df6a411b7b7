// The daily reward: a track of 100 days with a reward for each day on which the player comes back. A missed day leads
// back to the first one. Days begin at midnight (UTC).
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "rewards/claim.h"

namespace vantorel {

/// The record of the days. It works without the popup, which is DailyRewardHandler.
class DailyRewardInitilizer {
public:
    static constexpr int Days = 100;

    /// Goes on to today if the record is older.
    static void DateValidation();

    static int currentRewardIndex();  // 0 for the first day
    static bool isTodayRewardClaimed();
    /// False once today's reward was claimed, and also when the clock was set back to before the last claim.
    static bool CanCollectRewardToday();
    /// Returns whether today's reward can be claimed. It also calls DateValidation, because midnight may have passed.
    static bool isWaiting();

    static int Streak();            // the highest day ever claimed, or 0
    static int currentMileStone();  // the next day with a gift: 7, 14, ... and at last 100
    static std::vector<RewardDataType> rewardsOf(int index);

    /// Pays today's reward, which flies from this object. Returns null, and changes nothing, if there is none to claim.
    static Shown GiveReward(Ref<Object> flyFrom);
    /// The same with twice the amounts.
    static Shown GiveDoubleReward(Ref<Object> flyFrom);
    static Signal<int>& OnRewardClaimEvent();  // passes the index of the claimed day

    static void IncreaseStreak(int day);  // does nothing unless the day is higher

private:
    static Shown Give(Ref<Object> flyFrom, int times);
};

}  // namespace vantorel
