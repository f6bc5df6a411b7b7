// Three bundles and three rewarded ads among the shop's further offers. They are switched off: the setting
// shop.offerPanel turns them on.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/setting.h"
#include "rewards/widgets/reward_row.h"

namespace vantorel {

inline const Setting<bool> ShowOfferPanel("shop.offerPanel", false,
                                          "Shows three more bundles and three ads among the shop's further offers.");

class OfferPanelScript : public Component {
    COMPONENT(OfferPanelScript, Bundle1Button, Bundle2Button, MegaBundleButton, AdsButtonCoin, AdsButtonDiamonds,
              AdsButtonMagic, contents)
    ACTIONS(buyBundle1, buyBundle2, buyMegaBundle, WatchAdSuccessDiamonds, WatchAdSuccessCoins,
            WatchAdSuccessMagicBooster)

    // What they pay flies from these buttons.
    Ref<Object> Bundle1Button, Bundle2Button, MegaBundleButton;
    Ref<Object> AdsButtonCoin, AdsButtonDiamonds, AdsButtonMagic;
    std::vector<Ref<RewardRow>> contents;  // of the bundles

    void onWake() override;

    void buyBundle1();
    void buyBundle2();
    void buyMegaBundle();
    void WatchAdSuccessDiamonds();
    void WatchAdSuccessCoins();
    void WatchAdSuccessMagicBooster();
};

/// Registers what the bundles grant, also while the panel is switched off.
void sellOfferBundles();

}  // namespace vantorel
