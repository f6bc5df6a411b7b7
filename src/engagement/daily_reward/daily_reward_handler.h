// The popup of the daily reward: 100 calendar leaves on a string. Its rules are in DailyRewardInitilizer.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

ENUM(TabStatus, Default, ReadyToClaim, Claimed)  // Default: a day to come

/// One leaf. A tap on a gift shows what is in it.
class DailyRewardTab : public Component {
    COMPONENT(DailyRewardTab, leaf, paper, rays, serialText, picture, rewardText, rightMark)
    ACTIONS(ShowReward)

    Ref<Object> leaf;  // what swings
    Ref<Image> paper;
    Ref<Object> rays;  // behind today's leaf
    Ref<Text> serialText, rewardText;
    Ref<Image> picture;
    Ref<Object> rightMark;

    void OnSetCell(int index);
    void ShowReward();
    void onUpdate(float) override;

private:
    int index_ = 0;
};

/// The button of one of the three extras. It shows the extra's reward, and its countdown while it rests.
class DailyRewardExtraButton : public Component {
    COMPONENT(DailyRewardExtraButton, extra, card, picture, amount, watch, rest, countdown)
    ACTIONS(WatchAds)

    int extra = 0;  // its index
    Ref<Image> picture;
    Ref<Text> amount, countdown;
    Ref<Object> card;  // hidden while there is neither an ad nor a countdown
    Ref<Object> watch, rest;

    void WatchAds();
    void onEnable() override;
    void onUpdate(float) override;
};

class DailyRewardHandler : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(DailyRewardHandler, PopOpenCloseAnim, calendar, collectButton, AdButton, claimedButton, timeText,
                   streakText, mileStoneText)
    ACTIONS(OnCollectButton_Clicked, OnAdCollectButton_Clicked, OnClickClaimedBtn, showMileStone, closeAndCollect,
            IncreaseStreak)

    static inline const PopupRef<DailyRewardHandler> instance;

    Ref<LongList> calendar;
    Ref<Object> collectButton, AdButton, claimedButton;
    Ref<Text> timeText, streakText, mileStoneText;

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void OnCollectButton_Clicked();
    void OnAdCollectButton_Clicked();  // twice the reward for an ad
    void OnClickClaimedBtn();
    void showMileStone();    // what the next gift holds
    void closeAndCollect();  // nobody leaves without today's reward

    void IncreaseStreak();  // by a week, for testers; does nothing on other devices

    void onOpening() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    bool canAskServer() const;
    bool collect(const std::function<void()>& shown);
    void refresh();
    Date day_;
};

void startDailyReward();

}  // namespace vantorel
