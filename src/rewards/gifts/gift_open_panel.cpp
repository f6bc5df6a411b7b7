/*
 * Presents a stored payout in a chest. Open() resets the panel, onOpened() starts the chest's
 * routine, and a tap on the claim button or a finished ad leads to claim(), which lets the cards
 * fly and closes the panel. payout_ also serves as the state: it is set as long as the gifts can
 * be taken.
 */
#include "rewards/gifts/gift_open_panel.h"

#include <utility>

#include "core/services/rewarded_ad.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/box/reward_sounds.h"
#include "rewards/gifts/fly_cards.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GiftOpenPAnel)

void GiftOpenPAnel::openForNewTruck(std::shared_ptr<Payout> stored, std::function<void()> closed) {
    // Comes first, because Open() hides the truck and sets the general title, which the lines
    // below replace.
    Open(std::move(stored), std::move(closed));
    const int truck = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    const auto& trucks = state<TrucksLevelMaintain>();
    TruckImage->object().setActive(true);
    TruckImage->picture = trucks.GetTruckTabSprite(truck);
    TruckName->text = GetLocalizedString("{0} is open!", trucks.CurrentTruckName(truck));
}

void GiftOpenPAnel::Open(std::shared_ptr<Payout> stored, std::function<void()> closed) {
    payout_ = std::move(stored);
    TruckImage->object().setActive(false);
    TruckName->text = GetLocalizedString("Your gifts");
    for (const auto& thing : {ClaimButton, WatchAdButton, Ref(&gifts->object())}) thing->setActive(false);
    chest->object().setActive(false);
    // Paired with the drop in claim(), which has to follow the flight.
    state<BalancesInView>().coins.take(*this);
    CloseAction = std::move(closed);
    OpenPanel();
}

void GiftOpenPAnel::onOpened() { TapForOpen(); }

Routine GiftOpenPAnel::TapForOpen() {
    chest->object().setActive(true);
    chest->playFrom("ChestAppear", 0);
    SoundManager::PlayGameplayAudios(RewardSounds::REDCHEST_BOX_IN);
    co_await realSeconds(chest->length("ChestAppear"));
    chest->play("Chest_Open");
    SoundManager::PlayGameplayAudios(RewardSounds::GiftBoxOpen);
    co_await realSeconds(chest->length("Chest_Open"));

    SoundManager::PlayGameplayAudios(RewardSounds::GiftBoxGiftGenerated);
    chef->StartAnimation();
    gifts->object().setActive(true);
    gifts->show(payout_->rewards());
    popOut(gifts->cards(), chest->object().worldPosition());
    co_await realSeconds(.5);
    ClaimButton->setActive(true);
    // Not awaited, since an ad may be ready late or not at all. The gifts can be claimed
    // meanwhile.
    offerAd();
}

Routine GiftOpenPAnel::offerAd() {
    co_await untilRewardedAdIsReady();
    // The player may have claimed during the wait, and then the button must stay hidden.
    if (payout_) WatchAdButton->setActive(true);
}

void GiftOpenPAnel::ClaimMyGifts() {
    // accepts() is asked last, because an accepted tap blocks further ones for a second.
    if (payout_ && ClaimButton->active() && taps_.accepts()) claim();
}

void GiftOpenPAnel::WatchAds() {
    if (!payout_ || !taps_.accepts()) return;
    payout_->doubleForAd(WatchAdTypes::WatchAdTruckCompleted, *this, [this] {
        // The second payment is already made here. If the gifts were claimed in the meantime, no
        // cards are left to update or fly.
        if (!payout_) return;
        gifts->show(payout_->rewards());
        claim();
    });
}

Routine GiftOpenPAnel::claim() {
    constexpr double FlightSeconds = 1.2;
    ClaimButton->setActive(false);
    WatchAdButton->setActive(false);
    // Moving the payout empties payout_, so later taps and a late ad find nothing to claim.
    flyCards(*this, std::move(payout_), gifts->cards());
    // The cards leave 0.2 seconds apart: a third one starts at 0.4 and has 0.8 seconds left.
    co_await realSeconds(FlightSeconds);
    state<BalancesInView>().coins.drop(*this);
    ClosePanel();
}

}  // namespace vantorel
