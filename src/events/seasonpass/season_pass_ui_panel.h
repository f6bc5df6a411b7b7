// The season pass's popup: the ladder with its rewards, and tabs for the other passes.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/ui/long_list.h"
#include "events/seasonpass/season_pass_cells.h"
#include "rewards/widgets/reward_row.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SeasonPassHeaderTabUI : public Component {
    COMPONENT(SeasonPassHeaderTabUI, card, picture, caption)

    Ref<Image> card, picture;
    Ref<Text> caption;

    void show(const SeasonPassController&, bool isSelected);
};

class SeasonPassUIPanel : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(SeasonPassUIPanel, PopOpenCloseAnim, frame, ribbon, title, stage, hero, tabs, seasonPassTimerText,
                   activatePassParentObject, activated, nextPrize, stageTexts, rewardsList, chestPattern,
                   seasonPassProgressFill, currentPassProgressText, nextStep, nextChest, seasonPassLeaderButton,
                   freeLabel, paidLabel, fillbarParticles, nextTargetParticles, shield)
    ACTIONS(OnSeasonPassCloseButtonClick, OnSeasonPassHelpButtonClick, OnSeasonPassPurchaseButtonClick, openLeaderboard,
            skipAnimation)

    // ---- the look of the pass
    Ref<Image> frame, ribbon, stage, hero;
    Ref<Text> title;
    std::vector<Ref<Text>> stageTexts;
    Ref<Object> tabs, freeLabel, paidLabel;
    Ref<Text> seasonPassTimerText;
    Ref<Object> activatePassParentObject, activated;  // one of them is shown
    Ref<Object> seasonPassLeaderButton;

    // ---- the ladder
    Ref<LongList> rewardsList;
    Ref<Object> chestPattern;
    Ref<Image> seasonPassProgressFill;
    Ref<Text> currentPassProgressText;
    Ref<RewardRow> nextPrize;         // what the next step pays
    Ref<Object> nextStep, nextChest;  // the end of the progress bar
    Ref<Object> fillbarParticles, nextTargetParticles;
    Ref<Object> shield;  // takes all touches during an animation; a tap skips it

    /// Shows this pass, now or when the popup opens. A step that has just been completed is celebrated.
    void show(SeasonPassController&);
    /// Celebrates that the paid track is open now.
    void OnPlayPassClaimAnimations();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void OnSeasonPassCloseButtonClick();  // collects the waiting rewards first
    void OnSeasonPassHelpButtonClick();
    void OnSeasonPassPurchaseButtonClick();
    void openLeaderboard();
    void skipAnimation();

private:
    void onCreated() override;
    void onOpening() override;
    void onOpened() override;
    void onHidden() override { skipAnimation(); }
    void onUpdate(float) override;

    void select(SeasonPassController&);
    void onTabButtonClick(SeasonPassController&);
    bool collectWaitingRewards();
    void RefreshUI();
    void refreshProgress(const SeasonPassProgress&);
    void showNextPrize(const SeasonPassProgress&);
    void fillRow(Object& row, int index);
    void SnapToCurrentOpenLevel(const SeasonPassPanelUIData&, float seconds = 0);
    SeasonPassRewardCellUI* cell(int step) const;

    Routine OnPlayKeyClaimAnimation();
    Routine celebratePurchase();

    Ref<SeasonPassController> pass_;
    std::optional<SeasonPassPanelUIData> shown_;  // set during an animation, instead of the real progress
    Routine playing_;
    double nextTabClick_ = 0;
};

}  // namespace vantorel
