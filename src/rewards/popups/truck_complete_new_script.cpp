#include "rewards/popups/truck_complete_new_script.h"

#include <utility>

#include "core/services/rewarded_ad.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/boosters/booster_sounds.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TruckCompleteNewScript)

void TruckCompleteNewScript::Open(std::shared_ptr<Payout> gifts, std::function<void()> closed) {
    const int truck = MyDB::GetIntData(DBKeys::LastTruckUnlocked);
    const auto& trucks = state<TrucksLevelMaintain>();
    gifts_ = std::move(gifts);
    TruckSprite->picture = trucks.GetTruckTabSprite(truck);
    TruckName->text = GetLocalizedString("{0} is open!", trucks.CurrentTruckName(truck));
    serves->text = GetLocalizedString(trucks.whatTruckServes(truck));
    giftRow->show(gifts_->rewards());
    RewardUiList = giftRow->cards();
    PanelObjectsForAnimation = {&TruckSprite->object()};
    for (const auto& card : RewardUiList) {
        card->object().need<Group>().alpha = 1;
        PanelObjectsForAnimation.emplace_back(&card->object());
    }
    ClaimButton->object().setActive(true);
    WatchAdClaimButton->object().setActive(false);
    state<BalancesInView>().coins.take(*this);
    CloseAction = std::move(closed);
    OpenPanel();
    chef->SetonAnimation();
    offerAd();
}

Routine TruckCompleteNewScript::offerAd() {
    co_await untilRewardedAdIsReady();
    WatchAdClaimButton->object().setActive(bool(gifts_));
}

void TruckCompleteNewScript::ClaimClick() {
    if (gifts_) claim();
}

void TruckCompleteNewScript::WatchAds() {
    if (!gifts_) return;
    gifts_->doubleForAd(WatchAdTypes::WatchAdTruckCompleted, *this, [this] {
        if (!gifts_) return;
        giftRow->show(gifts_->rewards());
        claim();
    });
}

Routine TruckCompleteNewScript::claim() {
    co_await flyGifts();
    state<BalancesInView>().coins.drop(*this);
    ClosePanel();
}

Routine TruckCompleteNewScript::flyGifts() {
    constexpr double Stagger = .2, LingerSeconds = .3;
    const std::shared_ptr<Payout> gifts = std::move(gifts_);
    ClaimButton->object().setActive(false);
    WatchAdClaimButton->object().setActive(false);
    SoundManager::PlayGameplayAudios(BoosterSounds::SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE);
    for (size_t i = 0; i < RewardUiList.size(); i++) {
        Object& card = RewardUiList[i]->object();
        if (const auto& panel = SideDiamondCoinPanel::instance)
            panel->Move(gifts, gifts->rewards()[i], card.worldPosition());
        fadeTo(card.need<Group>(), 0, .2f).realTime();
        co_await realSeconds(Stagger);
    }
    co_await realSeconds(LingerSeconds);
}

}  // namespace vantorel
