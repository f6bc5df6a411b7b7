/*
 * Offers an arrival gift that a subclass supplies, and pays it once, either plain or doubled for
 * an ad. InitialPanelOpenCall fetches the gift and sets up the view, and ClaimReward and WatchAds
 * both lead to take. The callbacks share ownership of the gift, so it outlives the popup's own
 * reference, which onClosed drops.
 */
#include "rewards/arrival_gifts/arrival_gift_popup.h"

#include <utility>

#include "core/services/panel_snapshots.h"
#include "core/services/rewarded_ad.h"
#include "rewards/claim.h"

namespace vantorel {

DEFINE_COMPONENT(ArrivalGiftPopup)

void ArrivalGiftPopup::InitialPanelOpenCall(std::function<void()> closeCallback) {
    constexpr size_t Cards = 3;
    gift_ = nextGift();
    // Without a gift the callback still runs, or whoever waits for this popup to close would not
    // go on.
    if (!gift_) return closeCallback();
    gift_->report.offered();
    ChestBox->setActive(gift_->rewards.size() != Cards);
    cards->object().setActive(!ChestBox->active());
    if (!ChestBox->active()) cards->show(gift_->rewards);
    ClaimButton->setActive(true);
    AdButton->setActive(false);
    CloseAction = std::move(closeCallback);
    service<PanelSnapshots>().InitPanelOpenBalance();
    OpenPanel();
    if (offersAd()) offerAd();
}

Routine ArrivalGiftPopup::offerAd() {
    co_await untilRewardedAdIsReady();
    // The gift may have been taken during the wait, which hides the claim button; then the ad
    // isn't offered either.
    AdButton->setActive(ClaimButton->active());
}

void ArrivalGiftPopup::ClaimReward() {
    if (gift_) take(gift_, false, this);
}

void ArrivalGiftPopup::WatchAds() {
    if (gift_) watchAdFor(gift_->ad, [gift = gift_, popup = Ref(this)] { take(gift, true, popup); });
}

/// Doesn't need the popup, which may be gone when an ad ends.
void ArrivalGiftPopup::take(const std::shared_ptr<ArrivalGift>& gift, bool doubled, Ref<ArrivalGiftPopup> popup) {
    // The claim button and an ad that ends later share this gift, so the second of them stops here
    // instead of paying again.
    if (gift->isTaken) return;
    std::vector<RewardDataType> rewards = gift->rewards;
    if (doubled)
        for (RewardDataType& reward : rewards) reward = {reward.rewardType, 2 * reward.Amount};
    const Shown shown = claim({.header = gift->header, .box = RewardBoxType::None, .receipts = gift->receipts}, rewards,
                              [&] { gift->mark(doubled); });
    gift->isTaken = true;
    gift->report.paid(gift->target, rewards);
    shown->listen([gift, popup] {
        gift->report.collected();
        if (popup) popup->ClosePanel();
    });
    if (!popup) return;
    popup->ClaimButton->setActive(false);
    popup->AdButton->setActive(false);
}

void ArrivalGiftPopup::onClosed() {
    gift_.reset();
    service<PanelSnapshots>().InitPanelCloseBalance(type().name, false);
}

}  // namespace vantorel
