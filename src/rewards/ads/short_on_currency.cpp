/*
 * Runs the two popups that give coins or diamonds for a rewarded ad. The base class does the work
 * and asks offer() for what differs between them. Opening shows the reward, each update shows the
 * button only while an ad is ready and nothing has been paid, and WatchAds hands the payment to
 * watchAdFor as a callback.
 */
#include "rewards/ads/short_on_currency.h"

#include "core/game_utilities.h"
#include "core/services/rewarded_ad.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/claim.h"
#include "rewards/feature_rewards.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(ShortOnCurrencyPopup)
DEFINE_COMPONENT(ShortOnCoinsControlls)
DEFINE_COMPONENT(SortOnDiamondsPanel)

const ShortOnCurrencyPopup::Offer& ShortOnCoinsControlls::offer() const {
    static const Offer coins{WatchAdTypes::SortOnCoins, QNL_Events::SortOnCoins,
                             translatable("Watch A Recommended ad to get {0} Coins for free"),
                             translatable("Sort On Coins!"), false};
    return coins;
}
const ShortOnCurrencyPopup::Offer& SortOnDiamondsPanel::offer() const {
    static const Offer diamonds{WatchAdTypes::SortOnDiamonds, QNL_Events::SortOnDiamonds,
                                translatable("Watch a Recommended ad to get {0} Diamonds for Free"),
                                translatable("Sort On Diamonds!"), true};
    return diamonds;
}

void ShortOnCurrencyPopup::openForAd() {
    // Nothing here opens the popup once the load is done; that takes another call.
    if (GameUtilities::IsRewardedVideoAdReady())
        OpenPanel();
    else
        GameUtilities::LoadRewardedAd();
}

RewardDataType ShortOnCurrencyPopup::offered() const { return rewardsOf(offer().table, giveRewards).front(); }

void ShortOnCurrencyPopup::onOpening() {
    isPaid_ = false;
    reward->Show(offered());
    DesText->text = GetLocalizedString(offer().description, offered().Amount);
}
void ShortOnCurrencyPopup::onShown() {
    state<BalancesInView>().coins.take(*this);
    onUpdate(0);
}
void ShortOnCurrencyPopup::onHidden() { state<BalancesInView>().coins.drop(*this); }
void ShortOnCurrencyPopup::onUpdate(float) {
    CollectBtn->setActive(!isPaid_ && GameUtilities::IsRewardedVideoAdReady());
}

void ShortOnCurrencyPopup::WatchAds() {
    // The reward is fixed at the tap, so a later change of the table doesn't alter the payment.
    // claim runs before the popup is checked, because the player is paid even if it has gone.
    const auto pay = [popup = Ref(this), paid = offered(), header = offer().header] {
        const Shown shown = claim({.header = header, .box = RewardBoxType::None}, {paid}, NoMark);
        if (!popup) return;
        popup->isPaid_ = true;
        shown->listen(*popup, [popup] { popup->ClosePanel(); });
    };
    watchAdFor(offer().ad, pay, [popup = Ref(this)](bool started) {
        // When no ad starts, the popup for coins stays open for another try, and the one for
        // diamonds closes.
        if (popup && !started && popup->offer().closesWithoutAd) popup->ClosePanel();
    });
}

}  // namespace vantorel
