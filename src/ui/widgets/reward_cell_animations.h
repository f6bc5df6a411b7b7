// The movements of a season pass: of a step's cell, and of each reward in it.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// One reward: its lock, its tick and the label of its claim button. What is missing is passed over.
class IndividualRewardCellUIAnimation : public Component {
    COMPONENT(IndividualRewardCellUIAnimation, targetCellRectTransform, lockObjAnimator, lockObjAnimationID,
              tickObjAnimator, tickAnimationID, burstParticles, ClaimBtnText)
    ACTIONS(OnPlayTargetScaleAnimation)

    Ref<Object> targetCellRectTransform;  // none: its own object
    Ref<Animator> lockObjAnimator, tickObjAnimator;
    std::string lockObjAnimationID, tickAnimationID;  // their states
    Ref<Object> burstParticles;
    Ref<Text> ClaimBtnText;

    /// The pass of that name sends the rewards flying from the object.
    using Claim = Signal<const std::vector<RewardDataType>&, const std::string& /*EventName*/, Object&>;
    static Claim& ClaimShown();

    void OnResetBurstParticleAnimations();
    void OnPlayBurstParticles();
    void OnResetLockObjectAnimation(bool IsForceFullyOnObject);  // a lock means that the pass is to be bought
    void OnPlayLockObjectAnimation();
    void OnPlayLockObjectOutAnimation();
    void OnPlayTickObjectAnimation();
    void OnPlayClaimAnimation(const std::vector<RewardDataType>& rewards, const std::string& EventName);
    void OnPlayTargetScaleAnimation();

    void onWake() override;

private:
    void label(const std::string& key);
};

/// The whole cell. Each movement is the running sequence until the next one.
class MainRewardCellUIAnimation : public Component {
    COMPONENT(MainRewardCellUIAnimation, glowImage, LockImagesParent, LockImages, DiamondIcon, progressBarFillImage,
              targetInAnimationTime)

    Ref<Image> glowImage;
    Ref<Object> LockImagesParent;
    std::vector<Ref<Image>> LockImages;  // the first one fades, the second one grows
    Ref<Object> DiamondIcon;
    Ref<Image> progressBarFillImage;
    float targetInAnimationTime = 1;  // seconds

    void ResetUIAnimations();
    void OnPlayTargetInAnimation(std::function<void()> actionToCallOnAnimationOver = {});
    void OnPlayTargetOutAnimation(std::function<void()> actionToCallOnAnimationOver = {});
    void OnPlayProgressFillAnimation(std::function<void()> refreshTargetCount);  // when the bar has reached it

    static void OnResetClaimButtonAnimation(Button&);
    /// Whether it can be claimed is asked after the delay.
    void OnPlayClaimButtonPopAnimation(Button&, std::function<bool()> canBeClaimed, float delay = 0);

    Tween currentRunningSequence() const { return running_; }

private:
    void show(float from, float to, std::function<void()> over);
    Tween running_;
};

}  // namespace vantorel
