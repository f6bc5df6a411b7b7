// The offer to play without ads. It opens by itself on the map after an interstitial.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class NoAdsPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(NoAdsPopupController, PopOpenCloseAnim, bundleRewards, promo)
    ACTIONS(OpenPopup, Buy, buyBundle)

    static inline const PopupRef<NoAdsPopupController> instance;

    static bool HasAutoOpen();  // the player has seen an interstitial since the last level began
    static bool IsUnlocked();   // ads are not switched off yet

    void OpenPopup();  // shows a toast if ads are switched off already
    void Buy();
    void buyBundle();  // also pays some rewards

    Ref<RewardRow> bundleRewards;
    Ref<Object> promo;  // the place of the promo button

    void onOpening() override;
};

/// The offer's button on the map. It appears when the player has seen the first interstitial.
class NoAdsButton : public Component {
    COMPONENT(NoAdsButton, button)

    Ref<Object> button;

    void onStart() override { onUpdate(0); }
    void onUpdate(float) override;
};

void startNoAds();

}  // namespace vantorel
