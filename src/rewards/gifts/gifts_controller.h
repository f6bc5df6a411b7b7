// A gift box. The first tap opens it, and the second lets its gifts fly to their counters.
#pragma once
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/ui/text.h"
#include "rewards/payout.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class GiftsController : public PopOpenCloseAnim {
    COMPONENT_FROM(GiftsController, PopOpenCloseAnim, GiftAnimator, TaptoClaimTxt, gifts)
    ACTIONS(TaptoContinue)

    static inline const PopupRef<GiftsController> instance;

    Ref<Animator> GiftAnimator;
    Ref<Text> TaptoClaimTxt;
    Ref<RewardRow> gifts;

    /// The gifts must already be stored.
    void Open(std::shared_ptr<Payout>);
    void TaptoContinue();

private:
    void onOpened() override;
    Routine showGifts();
    Routine close();

    std::shared_ptr<Payout> payout_;
};

}  // namespace vantorel
