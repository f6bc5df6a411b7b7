// The popup that presents a newly unlocked truck and its gifts.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/gifts/tap_guard.h"
#include "rewards/payout.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/level_complete_character.h"

namespace vantorel {

class TruckCompleteNewScript : public PopOpenCloseAnim {
    COMPONENT_FROM(TruckCompleteNewScript, PopOpenCloseAnim, TruckSprite, TruckName, serves, dishes, giftRow,
                   ClaimButton, WatchAdClaimButton, chef, animator)
    ACTIONS(ClaimClick, WatchAds)

    static inline const PopupRef<TruckCompleteNewScript> instance;

    Ref<Image> TruckSprite;
    Ref<Text> TruckName, serves;
    std::vector<Ref<Image>> dishes;  // each on a plate, which is its parent
    Ref<RewardRow> giftRow;
    std::vector<Ref<RewardView>> RewardUiList;  // the row's cards, set by Open
    Ref<Button> ClaimButton, WatchAdClaimButton;
    Ref<LevelCompleteCharacterControler> chef;
    Ref<Animator> animator;

    /// The gifts must already be stored. `closed` is called after the player takes them, unless the scene ends first.
    void Open(std::shared_ptr<Payout> gifts, std::function<void()> closed);
    void ClaimClick();
    void WatchAds();  // offers to double the gifts

private:
    void onOpened() override;
    void showDishes(int truck);
    Routine offerAd();
    Routine claim();
    std::shared_ptr<Payout> gifts_;
    TapGuard taps_;
};

}  // namespace vantorel
