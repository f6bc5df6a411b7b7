// The popups around the table of the pick plate event: its entry, the end of a run, and what the player takes home.
#pragma once
#include <memory>

#include "engine/ui/text.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Starts a run: once a day for free, and otherwise for diamonds.
class PickPlateEventFreePlayController : public PopOpenCloseAnim {
    COMPONENT_FROM(PickPlateEventFreePlayController, PopOpenCloseAnim, FreeButton, PurchaseButton, DiamondsCountText,
                   DailyTimerText, NextRewardOnText, freeNote)
    ACTIONS(FreeButtonClick, PurchaseButtonClick, testFreePlay)

    Ref<Object> FreeButton, PurchaseButton;
    Ref<Text> DiamondsCountText, DailyTimerText;
    Ref<Text> NextRewardOnText;  // what the countdown leads to
    Ref<Object> freeNote;        // in its place while the free game is left

    void FreeButtonClick();
    void PurchaseButtonClick();
    void testFreePlay();

    void onOpening() override;
    void onClosed() override;

private:
    void refresh();
    bool leaveWhenOver();
    void sitDown();
    Routine Start_Timer();

    Date midnight_;  // after the popup has opened
};

/// After burnt food, the player goes on for diamonds or for one ad, or gives everything up.
class PickPlateEvent_GameOverController : public PopOpenCloseAnim {
    COMPONENT_FROM(PickPlateEvent_GameOverController, PopOpenCloseAnim, PlayOnDiamond, PlayOnAdButton, RewardItemsInBox,
                   DiamondCountText)
    ACTIONS(GiveUpButtonClick, PlayonDiamondButton, PlayOnWatchAdButton)

    Ref<Object> PlayOnDiamond, PlayOnAdButton;
    Ref<RewardRow> RewardItemsInBox;  // what would be lost
    Ref<Text> DiamondCountText;

    void GiveUpButtonClick();
    void PlayonDiamondButton();
    void PlayOnWatchAdButton();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    void goOn();
};

class PickPlateEvent_ExitPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(PickPlateEvent_ExitPopupController, PopOpenCloseAnim, normalTxt, rewardTxt, tray)
    ACTIONS(ExitAndClaimClick)

    Ref<Object> normalTxt, rewardTxt;  // without and with gathered rewards
    Ref<RewardRow> tray;               // shows them

    void OpenExitPopup(bool isRewardExit);
    void ExitAndClaimClick();
};

/// Shows the rewards of a run, which are already stored, and lets them fly to their counters.
class PickPlatEvent_WinController : public PopOpenCloseAnim {
    COMPONENT_FROM(PickPlatEvent_WinController, PopOpenCloseAnim, RewardItemsInBox, BigWinHeader, RewardsHeader,
                   celebration)
    ACTIONS(ClaimRewardClick)

    Ref<RewardRow> RewardItemsInBox;
    Ref<Object> BigWinHeader, RewardsHeader;  // all steps cleared, and any other end
    Ref<Object> celebration;                  // of a big win

    /// Ends the run. Without rewards, only the table closes.
    void OpenGameWinPopup();
    void ClaimRewardClick();

    void onOpening() override;
    void onClosed() override;

private:
    Routine fly(std::shared_ptr<Payout>);

    std::shared_ptr<Payout> payout_;  // until the player claims it
};

}  // namespace vantorel
