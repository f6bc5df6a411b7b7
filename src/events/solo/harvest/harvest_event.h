// The dish harvest: the dishes of won levels open a row of market crates, one after another. Each crate holds something
// for three tracks: the free one, and two that the player can buy for a week.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "events/solo/harvest/dish_harvest_start_check.h"
#include "rewards/payout.h"

namespace vantorel {

/// Each track has an active cell, the next one to open. A paid track follows the free one without any dishes.
class HarvestEvent : public DishHarvestStartCheck {
public:
    std::string popup() const override { return "events/harvest/popup"; }
    bool hasPrize() const override { return nextClaim(HarvestTrack::DishHarvest).has_value(); }
    bool wantsToOpen() const override { return hasPrize(); }
    void StartThisEvent() override;
    void updateOnMap() override;
    void begun() override;
    void ended() override;
    /// Explains the harvest when the player taps its button for the first time.
    void tap() override;

    // ---- the tracks
    static int progress();                // the dishes counted for the free track's active cell
    static int activeCell(HarvestTrack);  // from 1; beyond the last one when all are open
    static int GetActiveCirlceIndex() { return activeCell(HarvestTrack::DishHarvest); }
    static bool IsDishHarvestTargetAchived();
    /// Whether the track's active cell can be opened now.
    bool IsTargetAchieved(HarvestTrack) const;
    /// Returns the bought track that is behind the free one; the booster track comes first.
    std::optional<HarvestTrack> CanCollectotherHarvestReward() const;
    /// Returns the track to continue with while this one is on show, or nothing when all reached cells are open.
    std::optional<HarvestTrack> nextClaim(HarvestTrack shown) const;

    /// Opens the track's active cell, and stores its rewards. Returns null when it can't be opened.
    std::shared_ptr<Payout> claimCell(HarvestTrack, Object& flyFrom);
    /// Opens a paid track until the end of the week. Returns false when no week runs or when it is open already.
    bool unlock(HarvestTrack);
    /// Opens the cells of an unlocked track that the free one has passed, and stores their rewards. Returns null when
    /// there are none.
    std::shared_ptr<Payout> catchUp(HarvestTrack);
    static const char* productOf(HarvestTrack);  // only of the paid tracks

    // ---- its reports
    static void StartEvent();
    static void CompletEvent();
    static void CollectTargetEvent(int Target, const std::vector<RewardDataType>&);

    // ---- for testers; they do nothing on other devices
    static void TestIncreaseDishHarvest(int IncreaseVal);
    static void _cheatAddData(int cell, int dishes);
    static void RemoveDate();  // the next arrival on the map begins a new week

private:
    static void SetDataToNextCell(HarvestTrack);
};

}  // namespace vantorel
