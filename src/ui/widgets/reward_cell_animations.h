// The animations of a season pass: for the cell of a step, and for each reward in it.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Animates one reward: its lock, its tick and the label of its claim button. Unset references are skipped.
class IndividualRewardCellUIAnimation : public Component {
    COMPONENT(IndividualRewardCellUIAnimation, targetCellRectTransform, lockObjAnimator, lockObjAnimationID,
              tickObjAnimator, tickAnimationID, burstParticles, ClaimBtnText)
    ACTIONS(OnPlayTargetScaleAnimation)

    Ref<Object> targetCellRectTransform;  // defaults to its own object
    Ref<Animator> lockObjAnimator, tickObjAnimator;
    std::string lockObjAnimationID, tickAnimationID;  // the animator states to play
    Ref<Object> burstParticles;
    Ref<Text> ClaimBtnText;

    void OnResetBurstParticleAnimations();
    void OnPlayBurstParticles();
    void OnResetLockObjectAnimation(bool IsForceFullyOnObject);  // the lock shows that the pass must be bought
    void OnPlayLockObjectAnimation();
    void OnPlayLockObjectOutAnimation();
    void OnPlayTickObjectAnimation();
    void OnPlayTargetScaleAnimation();

    void onWake() override;

private:
    void label(const std::string& key);
};

/// Animates the whole cell.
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
    /// Calls `canBeClaimed` after the delay.
    void OnPlayClaimButtonPopAnimation(Button&, std::function<bool()> canBeClaimed, float delay = 0);

private:
    void show(float from, float to, std::function<void()> over);
    Tween running_;
};

}  // namespace vantorel
