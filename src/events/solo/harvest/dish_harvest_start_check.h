// The weeks of the dish harvest, from Monday to Sunday, and what the player has bought for them.
#pragma once
#include <optional>
#include <vector>

#include "events/framework/timed_event.h"
#include "events/solo/harvest/harvest_data_file.h"

namespace vantorel {

/// Keeps the stored progress of the week. HarvestEvent derives from it, and adds the crates and their rewards.
class DishHarvestStartCheck : public TimedEvent {
public:
    DishHarvestStartCheck() : TimedEvent("DishHarvest") {}

    /// The midnight that ends this week, or the next one while none runs.
    Date currentEndDate() const;
    /// Whether the track is open until then.
    bool isPurchased(HarvestTrack) const;

    /// True when the player had reached a target of an earlier week without opening the crate.
    bool IsPreviousRewardAvailable = false;
    std::vector<RewardDataType> PreviousRewardData;  // what that week had reached; nothing pays it

    void StartThisEvent() override;
    std::optional<Date> runEnd() const override;
    void begun() override { updateWeek(); }
    void ended() override;

protected:
    void updateWeek();
    static const char* purchaseKey(HarvestTrack);  // only of the two tracks that are sold

private:
    void CheckReward_In_PreviousRecord();
    void SaveProgress() const;
};

}  // namespace vantorel
