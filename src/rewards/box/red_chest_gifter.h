// The box out of which rewards come: it drops in, is tapped, shows what it held, and all of it flies to the balances.
#pragma once
#include <memory>
#include <vector>

#include "core/services/ads_service.h"
#include "core/vantorel.h"
#include "engine/object.h"
#include "engine/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/world2d/particles.h"
#include "rewards/payout.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

/// Each reveal has one of its own, which goes when it is over.
class RedChestGifter : public Component, public IAdRewardProvider {
    COMPONENT(RedChestGifter, BlackPanel, Header, Header1Text, Rays, Box, Closed, Open, TapToOpenButton, TresureyBoom,
              RewardParent, ClaimButtonParent, ClaimWithAdAmountButton)
    ACTIONS(OpenClick, ClaimReward, WatchAds, Back)

    Ref<Image> BlackPanel;
    Ref<Object> Header;
    Ref<Text> Header1Text;
    Ref<Object> Rays;
    Ref<Object> Box;
    Ref<Image> Closed, Open;  // how the box looks
    Ref<Object> TapToOpenButton;
    Ref<Particles> TresureyBoom;
    Ref<Object> RewardParent;
    Ref<Group> ClaimButtonParent;
    Ref<Button> ClaimWithAdAmountButton;

    void Show(std::shared_ptr<Payout>);

    void OpenClick() { opened_ = true; }
    void ClaimReward() { claimed_ = true; }
    void WatchAds() override;
    void GiveAdWatchReward() override;
    void Back();  // the back key does what can be tapped

private:
    Routine reveal();
    Routine dropIn();
    Routine open();
    void layOut();
    Routine offerClaim();
    Routine flyAway();

    std::shared_ptr<Payout> payout_;
    std::vector<Ref<Object>> rewards_;  // on the screen, in the payout's order
    bool opened_ = false, claimed_ = false;
};

}  // namespace vantorel
