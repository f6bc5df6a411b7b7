// Free diamonds for an ad: a button on the map starts the ad, and the popup shows what it has paid.
#pragma once
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/payout.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class WatchAdMainPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(WatchAdMainPanel, PopOpenCloseAnim, reward, ClaimButton, giveRewards)
    ACTIONS(WatchAd, FinalClaimButtonClick)

    static inline const PopupRef<WatchAdMainPanel> instance;

    Ref<RewardView> reward;
    Ref<Object> ClaimButton;
    std::vector<RewardDataType> giveRewards;  // built in; the first one is given, unless a table was downloaded

    /// The map's button calls it, while the popup is closed. A second tap within 3 s does nothing.
    void WatchAd();
    void FinalClaimButtonClick();  // lets the diamonds fly, and closes

    void onClosed() override;

private:
    void OpenWatchAD_Panel(std::shared_ptr<Payout>);
    void flyPaid();
    Routine claim();

    std::shared_ptr<Payout> paid_;  // stored, but not shown by the counters until the player claims or closes
    double nextAd_ = 0;
};

}  // namespace vantorel
