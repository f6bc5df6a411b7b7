// A run of pick plate: a ladder of 40 steps. At each step the player lifts one of four lids. What lies under it joins
// the gathered rewards, unless it is burnt food. A run is never stored, so it ends with the game.
#pragma once
#include <optional>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"

namespace vantorel {

/// What a step has brought, for analytics.
struct PickPlateEntry {
    int Counter = 0;  // the step
    RewardDataType reward{};
};

class PickPlateRun {
public:
    static constexpr int Steps = 40;
    static constexpr int Plates = 4;

    enum class State {
        Picking,
        BurntFood,  // the player goes on for a price, or gives up
        Cleared,    // the last step was won
    };

    explicit PickPlateRun(bool isFreeTurn) : IsFreeTurn(isFreeTurn) { deal({}); }

    const bool IsFreeTurn;  // it is the free play of the day
    State state() const { return state_; }
    int LevelIncCounter() const { return step_; }  // the current step, from 1
    const std::vector<RewardDataType>& plates() const { return plates_; }
    const std::vector<RewardDataType>& CollectedRewardsList() const { return gathered_; }  // one entry for each type
    const std::vector<PickPlateEntry>& Entries() const { return entries_; }

    /// Lifts a lid, and deals the next step unless the food is burnt.
    void pick(int plate);
    /// Deals the step again with burnt food on this plate. Does nothing when it is there already, and after a continue.
    /// Returns whether it has dealt.
    bool hideBadFood(int plate);

    int OverCounter = 0;            // continues taken
    bool isAlreadyWatched = false;  // one of them was paid with an ad
    /// Deals the step of the burnt food again, this time without any.
    void playAgain();

    /// Climbs without a reward, for testers.
    void skip(int steps);

private:
    void deal(std::optional<int> badFoodPlate);

    State state_ = State::Picking;
    int step_ = 1;
    bool isPlayAgain_ = false;
    std::vector<RewardDataType> plates_, gathered_;
    std::vector<PickPlateEntry> entries_;
};

}  // namespace vantorel
