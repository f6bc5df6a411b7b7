// The cells of the season pass's ladder: one for each step, and the chest at its end.
#pragma once
#include "events/seasonpass/season_pass_controller.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/widgets/reward_cell_animations.h"

namespace vantorel {

/// What the popup shows. During an animation it differs from the pass's real progress.
struct SeasonPassPanelUIData {
    explicit SeasonPassPanelUIData(const SeasonPassController& pass, int stars)
        : progress(pass.data, stars), isSeasonPassPurchased(pass.IsSeasonPassPurchased()) {}
    explicit SeasonPassPanelUIData(const SeasonPassController& pass)
        : SeasonPassPanelUIData(pass, pass.GetTotalCollectedKeys()) {}

    SeasonPassProgress progress;
    bool isSeasonPassPurchased;
};

/// The reward of one track.
class SeasonPassUICellRewardInfo : public Component {
    COMPONENT(SeasonPassUICellRewardInfo, track, card, contents, single, first, second, giftbox, claimButton)
    ACTIONS(explain, claim)

    SeasonPassState track = SeasonPassState::NORMAL;
    Ref<Image> card;
    Ref<Object> contents;  // higher up while the claim button is shown
    Ref<RewardView> single, first, second;
    Ref<Object> giftbox;
    Ref<Button> claimButton;

    void show(SeasonPassController&, int step, const SeasonPassPanelUIData&);
    void explain();  // shows in a bubble what is inside, or how to get it
    void claim();    // leads to the purchase when the pass must be bought first

    /// Whether the track waits for the purchase of the pass.
    bool isLocked(const SeasonPassPanelUIData&) const;
    bool canClaim() const { return pass_->CanClaimReward(step_, track); }
    void popClaimButton(float delay = 0);  // does nothing while the reward can't be claimed
    IndividualRewardCellUIAnimation& animation() const { return object().need<IndividualRewardCellUIAnimation>(); }

private:
    void showRewards(const std::vector<RewardDataType>&);
    Ref<SeasonPassController> pass_;
    int step_ = 0;
};

class SeasonPassRewardCellUI : public Component {
    COMPONENT(SeasonPassRewardCellUI, free, paid, bar, badge, rewardCellIndexText)

    Ref<SeasonPassUICellRewardInfo> free, paid;
    Ref<Object> bar;  // leads from the step before it
    Ref<Image> badge;
    Ref<Text> rewardCellIndexText;

    void show(SeasonPassController&, int step, const SeasonPassPanelUIData&);
    void RefreshTargetCountBG(const SeasonPassPanelUIData&);
    MainRewardCellUIAnimation& animation() const { return object().need<MainRewardCellUIAnimation>(); }

private:
    int step_ = 0;
};

class SeasonPassCoinChestUI : public Component {
    COMPONENT(SeasonPassCoinChestUI, bar, coins, next, lock, claimButton, claimedMark, rays, picture)
    ACTIONS(OnButtonClick_ClaimChest, OnShowInfoPopUp)

    Ref<Image> bar, picture;
    Ref<Text> coins, next;
    Ref<Animator> lock;  // rattles when the player taps the chest
    Ref<Object> claimButton, claimedMark, rays;

    void show(SeasonPassController&, const SeasonPassPanelUIData&);
    void OnButtonClick_ClaimChest();  // collects everything else too
    void OnShowInfoPopUp();

private:
    Ref<SeasonPassController> pass_;
};

}  // namespace vantorel
