// The interface for lives: the counter above the map, and the popups that refill them.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/action.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Updates HeartRefillTimer. It outlives scenes, so that lives refill on every screen.
class LivesClock : public Component {
    COMPONENT(LivesClock)
    static inline Ref<LivesClock> instance;
    void onWake() override;
    void onUpdate(float) override;
};

/// Shows the number of lives and the time until the next one. A tap opens the lives popup.
class HeartCounter : public Component {
    COMPONENT(HeartCounter, number, infinite, time, plus)
    ACTIONS(Open)

    Ref<Text> number, time;
    Ref<Object> infinite, plus;

    void Open();
    void onEnable() override { onUpdate(0); }
    void onUpdate(float) override;

private:
    int shown_ = -1;
};

/// The lives popup. It also opens when the player tries to start a level without a life.
class MainHeartPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(MainHeartPanel, PopOpenCloseAnim, heart, filled, number, time, price, refill, watchAd, pack,
                   packItems)
    ACTIONS(AddLifesWithGems, WatchAdsForEnergy, buyPack)

    static inline const PopupRef<MainHeartPanel> instance;

    Ref<Object> heart, refill, watchAd;
    Ref<Image> filled;  // rises in the heart until all lives are back
    Ref<Text> number, time, price;
    Ref<Object> pack;  // the offer of the lives pack
    Ref<RewardRow> packItems;

    /// Handles AlwaysAliveScript::noLifeLeft. Does nothing in a scene without this popup.
    static void noLifeLeft();
    /// Opens and returns this popup, or the one for full lives when lives are full or unlimited.
    static PopOpenCloseAnim* openLivesPopup();
    /// The same, but it does nothing while lives are unlimited.
    void OpenMainHeartPanel();
    void AddLifesWithGems();
    void WatchAdsForEnergy();
    void buyPack();

    void onCreated() override;
    void onShown() override;
    void onHidden() override;
    void onUpdate(float) override;

private:
    double nextTap_ = 0;
};

class EnergyAlreadyFullPop : public PopOpenCloseAnim {
    COMPONENT_FROM(EnergyAlreadyFullPop, PopOpenCloseAnim, lifeText, infinite, start, cookPassRedirector, promo,
                   sendLife)
    ACTIONS(StartClick, OnSeasonPassLimitIncreaseClick, OnSendLifeClick)

    static inline const PopupRef<EnergyAlreadyFullPop> instance;

    Ref<Text> lifeText;
    Ref<Object> infinite;
    Action start;                    // starts the next level
    Ref<Object> cookPassRedirector;  // offers the season pass, which raises the limit
    Ref<Object> promo;               // the place of the promo button
    Ref<Object> sendLife;            // leads to the community, where teammates ask for lives

    void OpenEnergyAlreadyFullPanel();
    void StartClick();
    void OnSeasonPassLimitIncreaseClick();
    void OnSendLifeClick();

    void onShown() override;
};

}  // namespace vantorel
