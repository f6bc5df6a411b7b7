/*
 * Runs a gift box whose current animation clip decides what a tap does. Open() keeps the payout
 * and hides the box, and onOpened() lets it arrive. One tap then shows the gifts, and a later one
 * sends them off and closes the popup.
 */
#include "rewards/gifts/gifts_controller.h"

#include <utility>

#include "rewards/balances/balances_in_view.h"
#include "rewards/box/reward_sounds.h"
#include "rewards/gifts/fly_cards.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GiftsController)

void GiftsController::Open(std::shared_ptr<Payout> stored) {
    payout_ = std::move(stored);
    gifts->object().setActive(false);
    GiftAnimator->object().setActive(false);
    TaptoClaimTxt->text = GetLocalizedString("Tap to Continue!");
    state<BalancesInView>().coins.take(*this);
    OpenPanel();
}

void GiftsController::onOpened() {
    GiftAnimator->object().setActive(true);
    GiftAnimator->playFrom("GiftArriving", 0);
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOX_IN);
}

void GiftsController::TaptoContinue() {
    // Neither of the two clips tested here is started by this class, so the animator must move on
    // to them by itself. During other clips, such as GiftArriving, a tap does nothing.
    if (GiftAnimator->is("GiftBoxAnim1_"))
        showGifts();
    else if (GiftAnimator->is("Opened") && payout_)
        close();
}

Routine GiftsController::showGifts() {
    GiftAnimator->play("GiveRewardAnim");
    SoundManager::PlayGameplayAudios(RewardSounds::GiftBoxOpen);
    TaptoClaimTxt->text = GetLocalizedString("Tap to Claim!");
    co_await realSeconds(.2);
    SoundManager::PlayGameplayAudios(RewardSounds::GiftBoxGiftGenerated);
    gifts->object().setActive(true);
    gifts->show(payout_->rewards());
    popOut(gifts->cards(), GiftAnimator->object().worldPosition());
}

Routine GiftsController::close() {
    constexpr double FlightSeconds = 1.2;
    TaptoClaimTxt->text = "";
    // Empties payout_, so that another tap during the flight cannot start a second one.
    flyCards(*this, std::move(payout_), gifts->cards());
    co_await realSeconds(FlightSeconds);
    GiftAnimator->play("GiftBoxAnim_");
    co_await realSeconds(GiftAnimator->length("GiftBoxAnim_"));
    // Gives back what Open() took, once the cards have had their time to fly.
    state<BalancesInView>().coins.drop(*this);
    ClosePanel();
}

}  // namespace vantorel
