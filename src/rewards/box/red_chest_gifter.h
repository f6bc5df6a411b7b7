// The reward box. It drops in, opens when tapped and shows its rewards, which then fly to the balances.
#pragma once
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/payout.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

/// Each payout gets a new box, which destroys itself at the end.
class RedChestGifter : public Component {
    COMPONENT(RedChestGifter, BlackPanel, Header, Rays, BoxParent, TapToOpenButton, ChestTrailParticles, TresureyBoom,
              RewardParent, ClaimButtonParent, ClaimWithAdAmountButton)
    ACTIONS(OpenClick, ClaimReward, WatchAds, Back)

    Ref<Image> BlackPanel;
    Ref<Text> Header;
    Ref<Object> Rays;
    Ref<Object> BoxParent;  // the chest or delivery box is created here
    Ref<Object> TapToOpenButton;
    Ref<Particles> ChestTrailParticles, TresureyBoom;
    Ref<Object> RewardParent;
    Ref<Group> ClaimButtonParent;
    Ref<Object> ClaimWithAdAmountButton;

    void Show(std::shared_ptr<Payout>);

    void OpenClick() { opened_ = true; }
    void ClaimReward() { claimed_ = true; }
    void WatchAds();  // offers to double the reward
    void Back();      // the back key opens the box or claims the rewards

private:
    Routine run();
    Routine reveal();
    Routine dropIn();
    Routine open();
    void layOut();
    Routine offerClaim();
    Routine flyAway();

    std::shared_ptr<Payout> payout_;
    Ref<Animator> box_;                     // null while the rewards come without a box
    std::vector<Ref<RewardView>> rewards_;  // on the screen, in the payout's order
    bool opened_ = false, claimed_ = false;
};

}  // namespace vantorel
