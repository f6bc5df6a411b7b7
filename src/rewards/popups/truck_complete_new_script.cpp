/*
 * Fills the popup for the last unlocked truck, waits for the player to claim the gifts or double
 * them with an ad, then flies the cards away and fades out. gifts_ doubles as the state of the
 * popup: it is set by Open and given away by claim, and the other steps treat an empty one as
 * already claimed. That matters because the ad can become ready, or finish, long after Open has
 * returned.
 */
#include "rewards/popups/truck_complete_new_script.h"

#include <algorithm>
#include <utility>

#include "core/services/rewarded_ad.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "leveldata/truck_menu.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/gifts/fly_cards.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TruckCompleteNewScript)

void TruckCompleteNewScript::Open(std::shared_ptr<Payout> gifts, std::function<void()> closed) {
    const int truck = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    const auto& trucks = state<TrucksLevelMaintain>();
    gifts_ = std::move(gifts);
    TruckSprite->picture = trucks.GetTruckTabSprite(truck);
    TruckName->text = GetLocalizedString("{0} is open!", trucks.CurrentTruckName(truck));
    serves->text = GetLocalizedString(trucks.whatTruckServes(truck));
    giftRow->show(gifts_->rewards());
    RewardUiList = giftRow->cards();
    for (const auto& card : RewardUiList) card->object().scale = {1, 1};
    showDishes(truck);
    WatchAdClaimButton->object().setActive(false);
    state<BalancesInView>().coins.take(*this);
    CloseAction = std::move(closed);
    // Speed 0 holds the "Enter" animation on its first frame until onOpened sets the speed back to
    // 1.
    animator->speed = 0;  // until the pictures are ready
    OpenPanel();
    animator->playFrom("Enter", 0);
    offerAd();
}

void TruckCompleteNewScript::onOpened() {
    animator->speed = 1;
    chef->SetonAnimation();
    SoundManager::PlayGameplayAudios(SoundManager::BigPopupOpen);
}

/// Picks dishes from all over the menu. A truck that isn't downloaded yet shows none.
void TruckCompleteNewScript::showDishes(int truck) {
    const TruckMenu* menu = service<TruckPacks>().IsAvailableInLocal(truck) ? TruckMenu::Load(truck) : nullptr;
    const size_t count = menu ? std::min(menu->dishes.size(), dishes.size()) : 0;
    for (size_t i = 0; i < dishes.size(); i++) {
        dishes[i]->object().parent()->setActive(i < count);
        // Spreads the picks evenly and ends on the last dish: 10 dishes on 4 plates give the
        // indices 1, 4, 6 and 9. With a count of 0 this isn't reached, so nothing is divided by
        // zero.
        if (i < count) dishes[i]->picture = menu->dishes[(i + 1) * menu->dishes.size() / count - 1].picture;
    }
}

Routine TruckCompleteNewScript::offerAd() {
    co_await untilRewardedAdIsReady();
    // The gifts may have been claimed during the wait, and then the button stays hidden.
    if (gifts_) WatchAdClaimButton->object().setActive(true);
}

void TruckCompleteNewScript::ClaimClick() {
    if (gifts_ && taps_.accepts()) claim();
}

void TruckCompleteNewScript::WatchAds() {
    if (!gifts_ || !taps_.accepts()) return;
    gifts_->doubleForAd(WatchAdTypes::WatchAdTruckCompleted, *this, [this] {
        // Checked again because the callback runs later than the check above.
        if (!gifts_) return;
        giftRow->show(gifts_->rewards());
        claim();
    });
}

Routine TruckCompleteNewScript::claim() {
    constexpr float FlightSeconds = 1.1f, FadeSeconds = .75f;
    animator->play("Claim");
    chef->SetonAnimation();
    flyCards(*this, std::move(gifts_), RewardUiList);
    co_await realSeconds(FlightSeconds);
    // The coin balance is held until the flight time is over, so it stays in view while the cards
    // travel.
    state<BalancesInView>().coins.drop(*this);
    if (BlackBGUsed) fadeTo(*BlackBGUsed, 0, FadeSeconds).ease(Ease::InQuad).realTime();
    co_await fadeTo(*MyCanvasGroup, 0, FadeSeconds).ease(Ease::InQuad).realTime();
    ClosePanel();
}

}  // namespace vantorel
