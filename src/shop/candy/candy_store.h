// The lollipop store on the map, where the player collects free candies. Its rules are in candy_refill.h.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class CandyStore : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(CandyStore, PopOpenCloseAnim, jar, room, stock, waiting, ready, clock, watchAd, finishPrice,
                   nextCapacity, upgradeCost, upgradeButton, finishButton, hand)
    ACTIONS(ClaimRewardButtonClick, CloseLollipopStore, UpgradeByDiamond, UpgradeStorageByCoins, WatchAds)

    static inline const PopupRef<CandyStore> instance;

    static bool IsFirstTimeUnlocked();    // the player has just reached its level, and it hasn't opened by itself
    static bool IsCandyClaimAvailable();  // a whole refill is ready and fits
    static bool HasNewsFeedClaim();

    void OpenLollipopStore();
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void ClaimRewardButtonClick();
    void CloseLollipopStore();  // collects a whole refill first
    void UpgradeByDiamond();    // ends the countdown
    void UpgradeStorageByCoins();
    void WatchAds();

    Ref<Image> jar;  // the more candies, the fuller it is
    Ref<Text> room;  // how many candies of a refill still fit; its parent is hidden when there are none
    Ref<Text> stock, clock, finishPrice, nextCapacity, upgradeCost;
    std::vector<Ref<Object>> waiting, ready;  // what each state shows
    Ref<Object> watchAd, upgradeButton, finishButton;
    Ref<Object> hand;  // points at the button at the first visit

    void onCreated() override;
    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    static void sayThatStorageIsFull();
    void askToCollectWhatFits();
    void Collect();

    std::function<void()> actionCloseCallback_;
    double nextUpgrade_ = 0;  // real time until which taps on the upgrade are ignored
};

/// The store's button on the map. It shows the time until the next refill.
class CandyStoreButton : public Component {
    COMPONENT(CandyStoreButton, lock, label, notification)
    ACTIONS(Open)

    Ref<Object> lock, notification;
    Ref<Text> label;

    void Open();
    void onStart() override;
    void onUpdate(float) override;
};

void startCandyStore();

}  // namespace vantorel
