// The free rewards: a street with five stalls. It is open from level 5 on.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The coins that gather while the player waits.
class FreeCoinTab : public Component {
    COMPONENT(FreeCoinTab, currentCoin, timerText, collectButton, timerButton, notificationObj, goods)
    ACTIONS(Collect)

    Ref<Text> currentCoin, timerText;
    Ref<Object> collectButton, timerButton, notificationObj;
    Ref<Object> goods;  // the coins fly from here

    void Collect();
    void onUpdate(float) override;
};

/// The mystery box, the play-time rewards and the wheel: each leads to a popup of its own, and may still be locked.
class FreeRewardTab : public Component {
    COMPONENT(FreeRewardTab, tab, NotificationObj, LockedObject, UnLockedObject, UnlockedText, progressFiller,
              progressText, progressTextInTab)
    ACTIONS(Open)
    INNER_ENUM(Tab, MysteryBox, PlayTime, Spinner)

    Tab tab = Tab::MysteryBox;
    Ref<Object> NotificationObj, LockedObject, UnLockedObject;
    Ref<Text> UnlockedText;  // the level that unlocks it
    Ref<Image> progressFiller;
    Ref<Text> progressText, progressTextInTab;

    void Open();
    void onEnable() override { onUpdate(0); }
    void onUpdate(float) override;
};

/// Diamonds for ads, and a booster after every fifth.
class WatchADTab : public Component {
    COMPONENT(WatchADTab, progressImage, progressText, boosterImage, watchAdrewardIcon, watchButton, waiting)
    ACTIONS(WatchAds, ShowInfo)

    Ref<Image> progressImage, boosterImage;
    Ref<Text> progressText;
    Ref<Object> watchAdrewardIcon;     // the diamonds fly from here
    Ref<Object> watchButton, waiting;  // with and without an ad

    void WatchAds();
    void ShowInfo();
    void onUpdate(float) override;
};

class FreeRewardPanelHandler : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(FreeRewardPanelHandler, PopOpenCloseAnim, scroller)
    ACTIONS(TryClosePanel)

    static inline const PopupRef<FreeRewardPanelHandler> instance;

    Ref<ScrollView> scroller;

    static bool IsUnlocked();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void TryClosePanel();  // does nothing while the wheel is open above it

    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onClosed() override;
};

void startFreeRewards();

}  // namespace vantorel
