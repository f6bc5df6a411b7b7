// The weeks of the dish harvest: from Monday to Sunday the player serves dishes towards targets, on a free track and on
// two that can be bought for a week.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "events/framework/timed_event.h"

namespace vantorel {

/// Keeps the stored progress of the week. The harvest itself derives from it, and adds the popup and the counting.
class DishHarvestStartCheck : public TimedEvent {
public:
    DishHarvestStartCheck() : TimedEvent("DishHarvest") {}

    Date currentEndDate;                                                    // the midnight that ends this week
    bool IsPurchaedBoosterHarvest = false, IsPurchaedSpoonHarvest = false;  // bought for this week

    /// True when the player had reached a target of an earlier week that is still open.
    bool IsPreviousRewardAvailable = false;
    std::vector<RewardDataType> PreviousRewardData;  // what that week had reached; nothing pays it

    void StartThisEvent() override;
    void begun() override { updateWeek(); }
    void ended() override;

private:
    void updateWeek();
    void CheckReward_In_PreviousRecord();
    void SaveProgress() const;
};

}  // namespace vantorel
