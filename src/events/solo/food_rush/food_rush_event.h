// The food rush: for three hours, the customers served in won levels count towards three chests.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "events/framework/timed_event.h"
#include "rewards/widgets/milestone_bar.h"

namespace vantorel {

/// The player's document on the server has the same text.
struct FoodRushDatas {
    int64_t StartTime = 0;        // in ticks
    int TotalCustomerServed = 0;  // in won levels
    std::array<bool, 3> ChestCollected{};
    int CurrentCounter = 0;  // always 0
    RECORD(FoodRushDatas, StartTime, TotalCustomerServed, ChestCollected, CurrentCounter)
};

/// Each window of the calendar has one run. It begins when the player arrives on the map, and may outlast the window.
class FoodRushEvent : public TimedEvent {
public:
    static constexpr double TotalTimeForEvent = 3;  // hours

    FoodRushEvent() : TimedEvent("FoodRush") {}

    std::string popup() const override { return "events/food_rush/popup"; }
    bool canRun() const override { return IsEventIsRunning(); }
    bool hasPrize() const override { return IsRewradAvailableToCollect(); }
    std::optional<Date> runEnd() const override;
    bool wantsToOpen() const override { return hasPrize(); }
    void StartThisEvent() override;
    /// Offers the reached chests when the run ends.
    void updateOnMap() override;
    void explain() override;

    /// Returns the record of the last run. One that can't be read counts as none.
    static std::optional<FoodRushDatas> GetFoodRushDatas();
    bool IsEventIsRunning() const;
    bool IsRewradAvailableToCollect() const;
    std::vector<Milestone> chests() const;

    /// Counts the customers of a won level.
    void GameCompleted(int customers);
    /// These pay what is reached and not collected.
    void GiveRewardForSpecificChest(int index);
    std::shared_ptr<Signal<>> GiveRemainingRewards();

    static void StartEvent();
    static void CompleteEvent();
    static void CollectTargetEvent(int Target, const std::vector<RewardDataType>&);

private:
    bool hadItsRun() const;
    static void startRun();
    std::shared_ptr<Signal<>> collect(const std::vector<int>& chests);

    bool hasRunOnMap_ = false;  // since the player arrived
};

/// Lets won levels count.
void startFoodRush();

}  // namespace vantorel
