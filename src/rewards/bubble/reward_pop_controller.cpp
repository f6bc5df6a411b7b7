/*
 * Shows a short-lived bubble of rewards beside a button. A request is dropped while a bubble
 * exists; otherwise the bubble is created, filled, sized and placed, and a sequence grows it,
 * holds it, shrinks it and destroys it. Meanwhile the frame update keeps it at its button. Nothing
 * resets `cloneView` by hand: the next request counts on the reference becoming null with the
 * destroyed bubble.
 */
#include "rewards/bubble/reward_pop_controller.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(CommonRewardPop)
DEFINE_COMPONENT(RewardPopController)

void CommonRewardPop::SetRewards(const std::vector<RewardDataType>& rewardList) {
    const size_t shown = std::min(rewardList.size(), size_t(slots));
    SetSize(int(shown));
    rewards->show({rewardList.begin(), rewardList.begin() + std::ptrdiff_t(shown)});
    // The last card has no neighbour to be joined to, so its plus is hidden.
    if (shown > 0) rewards->cards().back()->object().need("Plus").setActive(false);
}

void CommonRewardPop::SetSize(int rewardCount) {
    constexpr float WidthOfOne = 170, SlotWidth = 100, Sides = 50;
    // With a gap of 10, three rewards need 3 * (10 + 100) + 50 = 380. Six need 710, which the
    // default maximum cuts to 650.
    const float several = float(rewardCount) * (rewards->gap + SlotWidth) + Sides;
    object().size.x = std::clamp(rewardCount == 1 ? WidthOfOne : several, Min_X_Size, Max_X_Size);
}

void RewardPopController::onWake() { firstWins(instance, *this); }

void RewardPopController::ViewRewardsInfo(const std::vector<RewardDataType>& rewardList, Object& pos,
                                          CommonRewardPop::SetAnchor setAnchor) {
    if (instance && !instance->cloneView) instance->show(rewardList, pos, setAnchor);
}

void RewardPopController::show(const std::vector<RewardDataType>& rewardList, Object& pos,
                               CommonRewardPop::SetAnchor setAnchor) {
    Object& bubble = create("rewards/bubble", object());
    cloneView = &bubble.need<CommonRewardPop>();
    cloneView->SetRewards(rewardList);
    target_ = &pos;
    side_ = setAnchor;
    placeBubble(bubble, *cloneView->tip, pos, side_);
    bubble.scale = {};
    // Lasts .12 + .15 + .1 + 1.3 + .12 = 1.79 seconds in all.
    Sequence(bubble)
        .wait(.12f)
        .append(scaleTo(bubble, 1.3f, .15f).ease(Ease::Linear))
        .append(scaleTo(bubble, 1, .1f).ease(Ease::Linear))
        .wait(1.3f)
        .append(scaleTo(bubble, 0, .12f).ease(Ease::Linear))
        .call([&bubble] { destroy(bubble); })
        .realTime();
}

/// The bubble follows its button, for example in a scrolling list, and ends with it.
void RewardPopController::onUpdate(float) {
    if (!cloneView) return;
    // Checked each frame, because the button can be hidden or destroyed before the sequence ends.
    if (target_ && target_->activeInTree())
        placeBubble(cloneView->object(), *cloneView->tip, *target_, side_);
    else
        destroy(cloneView->object());
}

}  // namespace vantorel
