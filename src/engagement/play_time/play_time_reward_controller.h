// The popup of the play-time rewards: a row of kitchen timers. Its rules are in StaticPlayTimeRewardsData.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engagement/play_time/static_play_time_rewards_data.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// One timer with its reward.
class PlayTimeRewardCell : public Component {
    COMPONENT(PlayTimeRewardCell, timer, passed, timeText, claimedObject, claimButton, rewardImage, rewardText)
    ACTIONS(ShowRewardInfo, OnClaimButton_Clicked)

    Ref<Image> timer, passed;  // `passed` shows how much of the time is over
    Ref<Text> timeText, rewardText;
    Ref<Object> claimedObject, claimButton;
    Ref<Image> rewardImage;

    void OnSetCell(int index);
    void ShowRewardInfo();  // what a gift holds
    void OnClaimButton_Clicked();
    void onUpdate(float) override;

private:
    int index_ = 0;
    RewardStatus status_ = RewardStatus::None;
};

class PlayTimeRewardController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(PlayTimeRewardController, PopOpenCloseAnim, timers, nextRewardTimerText, milestoneTimeText,
                   mileStoneInfoButton, streakTimeText)
    ACTIONS(GiveAllRemaningRewardOnClose, ShowMileStoneRewardInfo)

    static inline const PopupRef<PlayTimeRewardController> instance;

    Ref<LongList> timers;
    Ref<Text> nextRewardTimerText, milestoneTimeText, streakTimeText;
    Ref<Object> mileStoneInfoButton;

    static std::string untilNextReward();  // "04m 28s", or that all are reached
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void GiveAllRemaningRewardOnClose();  // nobody leaves without the rewards that are ready
    void ShowMileStoneRewardInfo();

    void onOpening() override;
    void onClosed() override;
    void onUpdate(float) override;
};

void startPlayTimeRewards();

}  // namespace vantorel
