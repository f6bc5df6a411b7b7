// The flower garden: one customer of each level has a flower. The flowers of won levels let a plant grow, and each of
// its five stages has a gift.
#pragma once
#include <memory>
#include <vector>

#include "events/framework/common_event_timer.h"
#include "rewards/payout.h"
#include "rewards/widgets/milestone_bar.h"

namespace vantorel {

class FlowerEvent : public TruckEvent {
public:
    FlowerEvent();

    std::string popup() const override { return "events/flower/popup"; }
    bool hasPrize() const override { return claimableGift() >= 0; }
    void completed() override { CompletEvent(); }
    std::string overText() const override;

    int flowers() const;
    /// Returns the gifts with the numbers of flowers that they need.
    std::vector<Milestone> gifts() const;
    /// Returns the first gift that is reached and not collected, or -1. They are collected in turn.
    int claimableGift() const;
    /// Returns the number of stages that have their colours.
    int paintedStages() const;

    /// Stores the gift and paints its stage. The last gift ends the run. Returns the rewards to show afterwards, or
    /// null when no gift is reached.
    std::shared_ptr<Payout> CollectGift();
    void addFlowers(int count);

    bool wasIntroduced() const;
    /// Notes that the player has seen the introduction.
    void introduce();

    // For testers. They do nothing on other devices.
    void TestFlower(int count);
    static void TestDeleteKey();  // the next opening introduces the event again

    static void StartEvent();
    static void CompletEvent();
    static void CollectTargetEvent(int Target, const std::vector<RewardDataType>&);

private:
    void ResetFlowerSPrefs() const;
};

}  // namespace vantorel
