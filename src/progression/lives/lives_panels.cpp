/*
 * Draws the lives and lets the player refill them. LivesClock drives HeartRefillTimer, and the
 * counter and the lives popup read their values from it anew in each update, so they need no
 * signal. When lives run out, the daily free hour comes before the lives popup, and full or
 * unlimited lives lead to a popup of their own. Buttons that lead elsewhere set CloseAction first
 * and then close their popup.
 */
#include "progression/lives/lives_panels.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "core/services/promo_button.h"
#include "core/services/purchases.h"
#include "core/services/rewarded_ad.h"
#include "core/session/always_alive_script.h"
#include "core/time/base_timer.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "progression/lives/free_1hr_unlimited_time.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/lives/lives_pack.h"
#include "progression/lives/season_pass_offer.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/claim.h"
#include "ui/language/localization.h"
#include "ui/popups/shortage_popups.h"
#include "ui/sound/sound_manager.h"
#include "ui/widgets/main_tabs.h"

namespace vantorel {

DEFINE_COMPONENT(LivesClock)
DEFINE_COMPONENT(HeartCounter)
DEFINE_COMPONENT(MainHeartPanel)
DEFINE_COMPONENT(EnergyAlreadyFullPop)

namespace {

HeartRefillTimer& lives() { return state<HeartRefillTimer>(); }

/// Returns the tab of the community, or null while it is locked or in a game without other players.
const MainTab* communityTab() {
    const auto& tabs = state<MainTabs>().all();
    const auto community = tabs.find(MapPage::Leaderboard);
    return community == tabs.end() || community->second.isLocked() ? nullptr : &community->second;
}

/// Returns "Full", the time until the next life, or the time for which lives are still unlimited.
std::string timeText() {
    // Unlimited lives are checked first, so their time is shown even when the number is full.
    if (HeartRefillTimer::areUnlimited()) return BaseTimer::text(HeartRefillTimer::unlimitedFor());
    return HeartRefillTimer::isFull() ? GetLocalizedString("Full") : BaseTimer::text(HeartRefillTimer::untilNextLife());
}

}  // namespace

void LivesClock::onWake() {
    if (firstStays(instance, *this)) keep(object());
}
void LivesClock::onUpdate(float) { lives().Update(); }

// ---- the counter

void HeartCounter::Open() {
    if (MainHeartPanel::instance) MainHeartPanel::instance->OpenMainHeartPanel();
}

void HeartCounter::onUpdate(float) {
    const bool unlimited = HeartRefillTimer::areUnlimited();
    // The stored number can exceed the limit after the limit was lowered without a refill.
    const int owned = std::min(HeartRefillTimer::GetLife(), HeartRefillTimer::maxLifeCanHold());
    number->text = unlimited ? "" : std::to_string(owned);
    infinite->setActive(unlimited);
    time->text = timeText();
    plus->setActive(!unlimited && !HeartRefillTimer::isFull());
    // shown_ is -1 until the first update, so the lives that the player already has make no sound.
    if (shown_ >= 0 && owned > shown_) SoundManager::PlayGameplayAudios(SoundManager::HEART_ADD_SPARKLE);
    shown_ = owned;
}

// ---- the lives popup

void MainHeartPanel::onCreated() {
    price->text = std::to_string(HeartRefillTimer::GemAmoutForLife);
    packItems->show(livesPack());
}

/// Offers the daily free hour first, so that the player doesn't pay for lives while it is available.
void MainHeartPanel::noLifeLeft() {
    if (!instance) return;
    const auto& hour = Free1HrUnlimitedTime::instance;
    if (!hour || !Free1HrUnlimitedTime::CheckForDailyInfiniteHeart()) return instance->OpenMainHeartPanel();
    hour->Offer([] {
        // Runs when the popup of the hour has closed. If the player claimed the hour and lives are
        // now unlimited, the lives popup isn't needed.
        if (!HeartRefillTimer::areUnlimited()) instance->OpenMainHeartPanel();
    });
}

void MainHeartPanel::OpenMainHeartPanel() {
    if (!HeartRefillTimer::areUnlimited()) openLivesPopup();
}

PopOpenCloseAnim* MainHeartPanel::openLivesPopup() {
    if (!HeartRefillTimer::isFull() && !HeartRefillTimer::areUnlimited()) return &openPopup<MainHeartPanel>();
    auto& full = getPopup<EnergyAlreadyFullPop>();
    full.OpenEnergyAlreadyFullPanel();
    return &full;
}

void MainHeartPanel::onShown() {
    // Paired with the drop in onHidden().
    state<BalancesInView>().coins.take(*this);
    // Requested early, because onUpdate() keeps the ad button hidden until an ad is ready.
    GameUtilities::LoadRewardedAd();
    pack->setActive(service<Store>().find(LivesPackProduct));
    // Fills in the current values now, so that the popup doesn't show old ones until its next
    // update.
    onUpdate(0);
}
void MainHeartPanel::onHidden() { state<BalancesInView>().coins.drop(*this); }

void MainHeartPanel::onUpdate(float) {
    const double toNext = HeartRefillTimer::untilNextLife().totalMinutes() / HeartRefillTimer::minutesNeededForOneLife;
    // With 3 of 5 lives and 5 of 15 minutes left, this is 3 + 2/3, and the heart is filled to
    // 0.73. Full lives need their own case: their remaining time is 0, which would count as one
    // more life.
    const double soFar = HeartRefillTimer::GetLife() + (HeartRefillTimer::isFull() ? 0 : 1 - toNext);
    filled->amount = float(std::clamp(soFar / HeartRefillTimer::maxLifeCanHold(), 0., 1.));
    number->text = std::to_string(HeartRefillTimer::GetLife());
    time->text = timeText();
    const bool needsLives = !HeartRefillTimer::isFull() && !HeartRefillTimer::areUnlimited();
    refill->setActive(needsLives);
    watchAd->setActive(needsLives && service<AdsService>().IsRewardedVideoAdReady());
}

void MainHeartPanel::AddLifesWithGems() {
    const double now = game().clock.realTime;
    // Ignores taps for one second after an accepted one, as the popup can still be tapped while it
    // closes.
    if (now < nextTap_) return;
    nextTap_ = now + 1;
    // The popup closes after each result. If diamonds are short, the popup for them follows once
    // this one has closed.
    if (lives().AddLifesWithGems() == HeartRefillTimer::Refill::NotEnoughDiamonds)
        CloseAction = [] { NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop(); };
    ClosePanel();
}

void MainHeartPanel::WatchAdsForEnergy() {
    if (HeartRefillTimer::isFull()) return;
    // The heart is captured by itself, so the callback doesn't need this popup after the ad.
    watchAdFor(WatchAdTypes::EnergyRefill, [from = heart] {
        if (HeartRefillTimer::isFull()) return;  // the last missing life has refilled during the ad
        lives().addLife();
        // The life is already stored at this point. This just shows it, and is skipped if the
        // heart no longer exists.
        if (from) showStored({.flyFrom = from}, {{RewardType::NormalHeart, 1}});
    });
}

void MainHeartPanel::buyPack() { state<Purchases>().buy(LivesPackProduct); }

// ---- the popup for full lives

void EnergyAlreadyFullPop::OpenEnergyAlreadyFullPanel() {
    const bool unlimited = HeartRefillTimer::areUnlimited();
    lifeText->text = unlimited ? "" : std::to_string(HeartRefillTimer::GetLife());
    infinite->setActive(unlimited);
    cookPassRedirector->setActive(service<SeasonPassOffer>().isOffered());
    // Hidden while communityTab() returns null, since OnSendLifeClick() uses the tab without
    // another check.
    sendLife->setActive(communityTab());
    OpenPanel();
}

void EnergyAlreadyFullPop::onShown() {
    service<PromoButton>().show(*promo, [this] { ClosePanel(); });
}

void EnergyAlreadyFullPop::OnSeasonPassLimitIncreaseClick() {
    CloseAction = [] { service<SeasonPassOffer>().open(); };
    ClosePanel();
}

void EnergyAlreadyFullPop::OnSendLifeClick() {
    CloseAction = [] { communityTab()->open(); };
    ClosePanel();
}

void EnergyAlreadyFullPop::StartClick() {
    // The level starts after the popup has closed.
    CloseAction = [this] { start(); };
    ClosePanel();
}

}  // namespace vantorel
