// An older popup for the VIP pass, which a start animation of the map may open. The setting shop.olderVipPanel turns it
// on; it also needs ui.startAnimations.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "shop/vip/vip_offer_manager.h"
#include "ui/arrival/level_scene_start_animations.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

class VIPOfferUIPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(VIPOfferUIPanel, PopOpenCloseAnim, panelHintObject, coinsRewardCountText, PurchaseRewardInfos,
                   DailyRewardInfos, price)
    ACTIONS(OnButtonClick_Help, Buy, hideHelp)

    static inline const PopupRef<VIPOfferUIPanel> Instance;

    void OnOpenPopUp(std::function<void()> actionToCallOnClose);
    /// Pays today's rewards if they are due, and then calls the action.
    void OnCheckForTodayRewardCollect(std::function<void()>);
    void OnButtonClick_Help();
    void hideHelp();
    void Buy();
    void OnPurchaseComplete();  // does nothing while it is closed

    Ref<Object> panelHintObject;
    Ref<Text> coinsRewardCountText;
    Ref<RewardRow> PurchaseRewardInfos, DailyRewardInfos;
    Ref<SetInAppPrice> price;

    void onOpening() override;

private:
    Tween hint_;
};

/// The step of the start animations. It pays the daily rewards, or offers a pass after some minutes of play.
class VIPOfferDailyAnimationPlayer : public BaseLevelSceneStartAnimation {
    COMPONENT_FROM(VIPOfferDailyAnimationPlayer, BaseLevelSceneStartAnimation)

    bool CheckForAnimationPlay() const override;
    void OnPlayAnimation(std::function<void()> actionToCallOnAnimationOver) override;
};

}  // namespace vantorel
