// A small bubble that shows for a moment what a chest or a prize holds:
//
//     RewardPopController::ViewRewardsInfo(rewards, chest->object(), CommonRewardPop::SetAnchor::Bottom);
//
// For a text, or a bubble that waits for a touch, use RewardInfoPopUp.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "rewards/tooltip/place_bubble.h"
#include "rewards/widgets/reward_row.h"

namespace vantorel {

class CommonRewardPop : public Component {
    COMPONENT(CommonRewardPop, rewards, tip, Min_X_Size, Max_X_Size, slots)
    using SetAnchor = BubbleSide;  // the side of the bubble that faces the button

    Ref<RewardRow> rewards;
    Ref<Object> tip;
    float Min_X_Size = 150, Max_X_Size = 650;
    int slots = 6;  // further rewards are not shown

    void SetRewards(const std::vector<RewardDataType>&);
    void SetSize(int rewardCount);
};

/// Shows one bubble at a time, above all popups. Its object fills a canvas that outlives scenes.
class RewardPopController : public Component {
    COMPONENT(RewardPopController)

    static inline Ref<RewardPopController> instance;

    /// Does nothing while another bubble is on the screen.
    static void ViewRewardsInfo(const std::vector<RewardDataType>& rewardList, Object& pos, CommonRewardPop::SetAnchor);

    void onWake() override;
    void onUpdate(float) override;

private:
    void show(const std::vector<RewardDataType>&, Object& pos, CommonRewardPop::SetAnchor);

    Ref<CommonRewardPop> cloneView;
    Ref<Object> target_;
    CommonRewardPop::SetAnchor side_{};
};

}  // namespace vantorel
