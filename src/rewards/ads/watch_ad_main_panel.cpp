/*
 * Pays diamonds for a rewarded ad and lets them fly when the player claims. The payout is made
 * before the popup opens, paid_ holds it meanwhile, and flyPaid takes it out of that field, so it
 * flies at most once.
 */
#include "rewards/ads/watch_ad_main_panel.h"

#include <utility>

#include "core/services/rewarded_ad.h"
#include "engine/scene/game.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/feature_rewards.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(WatchAdMainPanel)

void WatchAdMainPanel::WatchAd() {
    constexpr double LockSeconds = 3;
    const double now = gameClock().realTime;
    if (now < nextAd_) return;
    // Set before the ad is asked for, so a tap at 10 s blocks others until 13 s.
    nextAd_ = now + LockSeconds;
    const RewardDataType offered = rewardsOf(QNL_Events::WatchAdDiamonds, giveRewards).front();
    watchAdFor(WatchAdTypes::DiamondAds, [panel = Ref(this), offered] {
        // The payout is made even if the panel has gone; only showing it needs the panel.
        auto payout =
            claimWithoutShowing({.header = translatable("Free diamonds"), .allowDouble = false}, {offered}, NoMark);
        if (panel) panel->OpenWatchAD_Panel(std::move(payout));
    });
}

void WatchAdMainPanel::OpenWatchAD_Panel(std::shared_ptr<Payout> payout) {
    flyPaid();  // of an earlier ad that the player hasn't claimed yet
    paid_ = std::move(payout);
    reward->Show(paid_->rewards().front());
    state<BalancesInView>().coins.take(*this);
    OpenPanel();
}

void WatchAdMainPanel::FinalClaimButtonClick() {
    if (paid_) claim();
}

Routine WatchAdMainPanel::claim() {
    constexpr double CloseDelay = 1.5;
    // Empties paid_ before the wait, so a second tap on the button finds nothing to claim.
    flyPaid();
    co_await realSeconds(CloseDelay);
    ClosePanel();
}

void WatchAdMainPanel::flyPaid() {
    const std::shared_ptr<Payout> paid = std::exchange(paid_, nullptr);
    if (!paid || !SideDiamondCoinPanel::instance) return;
    SideDiamondCoinPanel::instance->Move(paid, paid->rewards().front(), reward->object().worldPosition());
}

void WatchAdMainPanel::onClosed() {
    paid_.reset();
    state<BalancesInView>().coins.drop(*this);
}

}  // namespace vantorel
