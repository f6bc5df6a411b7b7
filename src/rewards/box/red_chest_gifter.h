// The reward box. It drops in, opens when tapped and shows its rewards, which then fly to the balances.
#pragma once
#include <memory>
#include <vector>

#include "core/vantorel.h"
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
    COMPONENT(RedChestGifter, BlackPanel, Header, Rays, Box, looks, TapToOpenButton, TresureyBoom, RewardParent,
              ClaimButtonParent)
    ACTIONS(OpenClick, ClaimReward, WatchAds, Back)

    Ref<Image> BlackPanel;
    Ref<Text> Header;
    Ref<Object> Rays;
    Ref<Image> Box;
    std::vector<PictureName> looks;  // indexed by RewardBoxType; each has the states "closed" and "open"
    Ref<Object> TapToOpenButton;
    Ref<Particles> TresureyBoom;
    Ref<Object> RewardParent;
    Ref<Group> ClaimButtonParent;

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
    std::vector<Ref<RewardView>> rewards_;  // on the screen, in the payout's order
    bool opened_ = false, claimed_ = false;
};

}  // namespace vantorel
