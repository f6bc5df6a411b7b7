// Reveals up to three rewards of a mini event in a delivery box. It only shows them, so the caller stores them first:
//
//     EventRewardBoxManager::SetRewardInformation(RewardBoxType::VaruDelivery_Red, {{RewardType::Diamond, 5}});
//
// For rewards that `claim` pays, and for more than three, use the usual reward box (rewards/claim.h).
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/claim.h"

namespace vantorel {

/// Each reveal is a new object, which destroys itself at the end: template events/reward_box.
class EventRewardBoxManager : public Component {
    COMPONENT(EventRewardBoxManager, blackBG, boxParent, eventRewards, screenButton, label, WaitTimeTillBoxOpen)
    ACTIONS(ScreenButtonAction)
    INNER_ENUM(ScreenButton, None, TapToOpen, TapToClaim)

    static inline Ref<EventRewardBoxManager> instance;  // the reveal on the screen, or null

    Ref<Image> blackBG;
    Ref<Object> boxParent;
    std::vector<Ref<RewardView>> eventRewards;
    Ref<Object> screenButton;  // covers the screen while a tap is expected
    Ref<Text> label;
    float WaitTimeTillBoxOpen = 1.5f;  // from the tap until the rewards pop out

    /// Starts a reveal, and ends the one before it. Throws std::invalid_argument unless there are one to three rewards.
    static void SetRewardInformation(RewardBoxType, const std::vector<RewardDataType>&);
    /// Shows a sample to testers.
    static void TestCall();

    /// A tap on the screen, or the back key: opens the box, and later takes the rewards.
    void ScreenButtonAction();

    ScreenButton screenButtonStatus = ScreenButton::None;  // what the next tap does

    void onWake() override;

private:
    Routine run(RewardBoxType, std::vector<RewardDataType>);
    Routine waitForTap(ScreenButton);
    Routine reveal(RewardBoxType, std::vector<RewardDataType>);
    void popOut();
    void flyAway();

    Ref<Animator> box_;
    size_t rewardCount_ = 0;
};

}  // namespace vantorel
