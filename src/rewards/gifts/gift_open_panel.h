// A chest that opens and presents up to three gifts. The setting `rewards.chestOfNewTruck` shows a new truck's gifts in
// it, in place of TruckCompleteNewScript.
#pragma once
#include <functional>
#include <memory>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/setting.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/effects/small_animations.h"
#include "rewards/gifts/tap_guard.h"
#include "rewards/payout.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

inline const Setting<bool> ChestOfNewTruck("rewards.chestOfNewTruck", false,
                                           "Presents the gifts of a new truck in a chest.");

class GiftOpenPAnel : public PopOpenCloseAnim {
    COMPONENT_FROM(GiftOpenPAnel, PopOpenCloseAnim, TruckName, TruckImage, chest, gifts, ClaimButton, WatchAdButton,
                   chef)
    ACTIONS(ClaimMyGifts, WatchAds)

    static inline const PopupRef<GiftOpenPAnel> instance;

    Ref<Text> TruckName;
    Ref<Image> TruckImage;
    Ref<Animator> chest;
    Ref<RewardRow> gifts;
    Ref<Object> ClaimButton, WatchAdButton;
    Ref<SpineAnimationHelper> chef;  // claps when the chest opens

    /// The gifts must already be stored. `closed` is called after the player takes them, unless the scene ends first.
    void Open(std::shared_ptr<Payout>, std::function<void()> closed);
    /// The same for the gifts of the newest truck, which it then presents too.
    void openForNewTruck(std::shared_ptr<Payout>, std::function<void()> closed);

    void ClaimMyGifts();
    void WatchAds();  // pays the gifts once more

private:
    void onOpened() override;
    Routine TapForOpen();
    Routine offerAd();
    Routine claim();

    std::shared_ptr<Payout> payout_;
    TapGuard taps_;
};

}  // namespace vantorel
