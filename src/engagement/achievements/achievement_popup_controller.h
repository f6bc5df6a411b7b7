// The popup of the achievements, a shelf with a trophy for each kind. The rules are in achievement_claims.h.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engagement/achievements/achievement_claims.h"
#include "engine/motion/animator.h"
#include "engine/sprites/particles.h"
#include "engine/ui/long_list.h"
#include "rewards/catalogue/reward_view.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/loading/rising_bar.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class AchievementPopupController;

ENUM(AchivementState, Go, Claim, Claimed)

class AchievementCell : public Component {
    COMPONENT(AchievementCell, sign, Trophy, Progress, HeaderText, DescriptionText, ProgressText, RewardAmount,
              ClaimBtn, BtnText, StarObject, TrophyParticle, animator)
    ACTIONS(ButtonClick)

    Ref<Object> sign;   // beside the trophy
    Ref<Image> Trophy;  // its finish shows how many steps are claimed
    Ref<RisingBar> Progress;
    Ref<Text> HeaderText, DescriptionText, ProgressText;
    Ref<RewardView> RewardAmount;
    Ref<Button> ClaimBtn;
    Ref<Text> BtnText;
    Ref<Object> StarObject;  // flies from the button to the trophy
    Ref<Particles> TrophyParticle;
    Ref<Animator> animator;  // has a clip for each AchivementState

    void SetCell(const AchivementProgressData&);
    void setEmpty();  // only the shelf
    void ButtonClick();
    /// Shows that the step was claimed.
    void StarMoveAnimation();
    AchivementState state() const { return state_; }

private:
    void showSign(bool shown);
    void showProgress(const AchivementProgressData&, int target);
    void SetClaimBtn();
    AchivementProgressData data_;
    AchivementState state_{};
    Tween counting_;
};

class AchievementPopupController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(AchievementPopupController, PopOpenCloseAnim, list, Tst_Achievement, Tst_Progress)
    ACTIONS(ClosePopup, Tst_AddProgress)

    Ref<LongList> list;
    Achievements Tst_Achievement = Achievements::EarnCoins;
    int Tst_Progress = 1000;

    static bool IsFirstTimeUnlocked();  // it hasn't opened by itself yet
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    /// Claims what is left. Only then does it close, and a beginner goes on to the next level.
    void ClosePopup();
    void Tst_AddProgress();  // for testers; does nothing on other devices
    void claim(AchievementCell&, Achievements);
    void goToLevel();

private:
    void onCreated() override;
    void onOpening() override { SetDataInUI(); }
    void onClosed() override;
    void SetDataInUI();
    Routine finishClaims(bool closes);

    bool isRewardCollecting_ = false;
    std::function<void()> panelCloseCall_;
};

}  // namespace vantorel
