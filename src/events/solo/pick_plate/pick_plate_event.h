// Pick a plate: once a day for free, and otherwise for diamonds, the player climbs a ladder of 40 covered plates. Burnt
// food ends the run unless the player pays. Whoever leaves in time keeps what was under the lids.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/scene/setting.h"
#include "events/framework/timed_event.h"
#include "events/solo/pick_plate/pick_plate_run.h"
#include "rewards/payout.h"

namespace vantorel {

inline const Setting<std::string> BadFoodCounter("events.badFoodCounter", "",
                                                 "Steps of pick plate whose first lid hides burnt food, such as 3 7.");

class PickPlateEvent : public TimedEvent {
public:
    static constexpr int PurchaseDiamond = 20;
    static constexpr int FirstContinueDiamonds = 20, IncrementDiamonds = 15;  // each continue costs more than the last

    PickPlateEvent() : TimedEvent("PickPlate") {}

    std::string popup() const override { return "events/pick_plate/popup"; }
    bool hasPrize() const override { return IsFreePlay(); }
    /// By itself, the popup opens only once in each window.
    bool wantsToOpen() const override;
    void StartThisEvent() override;

    // ---- the start. Both return false while a run is going on or the event isn't.
    /// Returns whether today's free play is left.
    bool IsFreePlay() const;
    bool startFree();
    /// Also returns false when there are too few diamonds.
    bool startPaid();

    // ---- the run; null when there is none
    const PickPlateRun* run() const { return run_ ? &*run_ : nullptr; }

    struct Pick {
        std::vector<RewardDataType> plates;  // what lies under the four lids
        int plate = 0;                       // the one that was lifted
        bool isBadFood() const { return plates.at(size_t(plate)).rewardType == RewardType::BadFood; }
    };
    /// Lifts a lid, from 0. Returns nothing when no lid can be lifted.
    std::optional<Pick> OpenPlateClick(int plate);

    // After burnt food, the player goes on or gives up.
    bool isBurnt() const { return run_ && run_->state() == PickPlateRun::State::BurntFood; }
    int DiamondCount() const;  // the price of going on
    /// Returns false when there are too few diamonds.
    bool playonDiamond();
    /// Goes on for an ad. Returns false for a second one in the same run.
    bool WatchAdCompleted();
    void giveUp() { run_.reset(); }

    /// Ends the run and stores what it has gathered. Returns that, to be shown afterwards, or null when there is
    /// nothing.
    std::shared_ptr<Payout> exitAndClaim();

    // For testers. They do nothing on other devices.
    static void testFreePlay();  // gives today's free play back
    void testSkip(int steps);

private:
    bool canStart() const { return isRunning() && !run_; }
    static int GetReStartCounter();
    static void pay(int diamonds);
    static void returnUnusedPrice();

    std::optional<PickPlateRun> run_;
    int LastBadfoodCounter = -1;  // the step of the last lid that the setting has spoiled on this visit to the map
};

}  // namespace vantorel
