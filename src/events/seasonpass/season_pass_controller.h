// One season pass: the player's progress in the current season, and what it pays. All values are read from the save, so
// there is nothing to refresh. SeasonPassControllerHandler starts the seasons.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/store/past_periods.h"
#include "events/seasonpass/season_pass_data.h"
#include "leveldata/sheets/event_calender.h"
#include "rewards/payout.h"

namespace vantorel {

enum class SeasonPassCoinsChestState {
    NOT_ACTIVE,  // some steps are still ahead
    ACTIVE,      // all steps are reached, but the pass isn't bought
    READY_TO_CLAIM_REWARDS,
    REWARDS_CLAIMED
};

class SeasonPassController : public Mortal {
public:
    /// The season is empty, or SeasonPassKeys::SeasonBefore for a look back.
    explicit SeasonPassController(const SeasonPassData& definition, std::string season = "")
        : data(definition), season_(std::move(season)) {}

    const SeasonPassData& data;
    bool isMainPass() const;
    std::string GetPassName() const;  // in the player's language
    std::string GetHeader() const;    // the English title of its rewards
    const SeasonPassLook& look() const { return data.looks.at(look_); }
    void takeLook();  // call it at each arrival on the map: a season's new look appears at its second one

    // ---- the season
    /// Returns the id of the season that the progress belongs to, or an empty text before the first one.
    std::string SeasonPassID() const;
    Date seasonStart() const;
    Date seasonEnd() const;  // the midnight after its last day
    bool IsSeasonPassPeriodActive() const;
    /// True until the days after the season in which a bought pass still pays are over.
    bool IsSeasonPassRewardClaimPeriodActive() const;
    /// Begins this season unless it has already begun. What a bought pass still owes for the season before is paid now,
    /// and returned to be shown; otherwise returns null. Another device may have begun the season without knowing of
    /// it.
    std::shared_ptr<Payout> startSeason(const EventWindow&);

    // ---- the player's progress
    int GetTotalCollectedKeys() const;
    SeasonPassProgress progress() const { return {data, GetTotalCollectedKeys()}; }
    void setStars(int);
    /// Call it when another player uses this device. What was collected here must not count as collected by that
    /// player, whose own progress comes with the player's document.
    void changePlayer();

    // ---- the paid track
    bool IsSeasonPassPurchased() const;
    bool CanPurchaseSeasonPass() const { return IsSeasonPassPeriodActive() && !IsSeasonPassPurchased(); }
    /// Pays what comes with the purchase, and opens the paid track for the current season. Returns what was paid.
    std::vector<RewardDataType> OnSeasonPassPurchased();

    // ---- rewards
    /// False for the main pass, whose free track needs no purchase.
    bool needsPurchase() const { return !isMainPass() && !IsSeasonPassPurchased(); }
    bool IsRewardClaimed(int step, SeasonPassState track) const;
    bool CanClaimReward(int step, SeasonPassState track) const;
    bool IsAnyRewardClaimable() const;
    /// True when closing the pass should collect the rewards first.
    bool HasClaimAvailableOnClose() const { return IsSeasonPassPeriodActive() && IsAnyRewardClaimable(); }
    /// Pays one reward, which flies from the object. Returns false when it can't be claimed.
    bool OnClaimSeasonPassReward(int step, SeasonPassState track, Object& flyFrom);

    SeasonPassCoinsChestState chestState() const;
    std::vector<RewardDataType> chestRewards() const;  // with the coins that it holds now

    /// Pays everything that can be claimed, with the chest. Returns null when there is nothing.
    std::shared_ptr<Payout> collectAllRewards();

    Signal<> changed;  // raised when stars, rewards, the purchase or the season change

private:
    std::string key(const char* name) const { return name + data.seasonPassID + season_; }
    std::string chestKey() const;
    bool wasBought(const std::string& season) const;
    bool hasCollected(const std::string& reward) const;
    void chooseNextLook();
    PastPeriods pastSeasons() const;
    std::shared_ptr<Payout> payForSeasonBefore() const;
    void begin(const EventWindow&, const std::string& id);
    void resetProgress();
    void stampCompletion();
    void claimed();

    const std::string season_;
    size_t look_ = 0;
};

}  // namespace vantorel
