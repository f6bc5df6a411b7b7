/*
 * Redraws the stalls of the free rewards popup at each update from the static state of the
 * features behind them, and passes their buttons on to those features. The tabs store nothing
 * between updates, so a change elsewhere shows up by itself. startFreeRewards hooks the popup to
 * the map, the news feed and the offers that open by themselves, through callbacks that ask for
 * the state when they are called. The saved day links two of these parts: InitialPanelOpenCall
 * stores it, and the offer's condition reads it.
 */
#include "engagement/free_rewards/free_reward_panel_handler.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/services/panel_snapshots.h"
#include "core/store/db_keys.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "engagement/free_rewards/free_ads.h"
#include "engagement/free_rewards/free_coins.h"
#include "engagement/map_features.h"
#include "engagement/play_time/play_time_reward_controller.h"
#include "engagement/wheel/spinner_event_handler.h"
#include "events/news/news_feed.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/mystery_box/mystery_box_handler.h"
#include "progression/mystery_box/mystery_box_static_data.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(FreeCoinTab)
DEFINE_COMPONENT(FreeRewardTab)
DEFINE_COMPONENT(WatchADTab)
DEFINE_COMPONENT(FreeRewardPanelHandler)

namespace {

using MysteryBox = MysteryBoxStaticData;
using PlayTime = StaticPlayTimeRewardsData;

SAVE_KEYS(LastAutoOpenDay_FreeRewardPanel)

constexpr int LastLevelWithout = 4, MysteryBoxLevel = 34;

// The lock is asked first, so a box that is full but still locked doesn't count as a prize.
bool isMysteryBoxFull() { return MysteryBox::MysteryBoxUnlocked() && MysteryBox::isFull(); }

// Covers the coins, the box and the play-time rewards. A free spin or a loaded ad doesn't count
// here, although the wheel's stall shows a notification for its spin.
bool hasPrize() { return FreeCoins::IsCollectButtonAvailable() || isMysteryBoxFull() || PlayTime::isRewardReady(); }

}  // namespace

// ---- the free coins

void FreeCoinTab::Collect() { FreeCoins::Collect(goods); }

void FreeCoinTab::onUpdate(float) {
    const bool isReady = FreeCoins::IsCollectButtonAvailable();
    // Runs again at each update while the coins are ready, so reportStart must bear repeated
    // calls.
    if (isReady) FreeCoins::reportStart();
    collectButton->setActive(isReady);
    notificationObj->setActive(isReady);
    timerButton->setActive(!isReady);
    // Once the wait is over, the number is the amount to collect and no longer the gathered count,
    // which only illustrates the passing time.
    currentCoin->text = std::to_string(isReady ? FreeCoins::rewardCoinAmount() : FreeCoins::gathered());
    // Left as it was while the coins are ready, because the timer button is hidden then.
    if (!isReady) timerText->text = BaseTimer::text(FreeCoins::Left());
}

// ---- the stalls that lead to other popups

void FreeRewardTab::onUpdate(float) {
    // Each case fills these three values, and the lines after the switch show them in the same way
    // for all stalls. onEnable calls this method with 0 so that a stall is up to date as soon as
    // it appears; the elapsed time is not used.
    bool isUnlocked = false, isWaiting = false;
    int unlockLevel = 0;
    switch (tab) {
        case Tab::MysteryBox: {
            const int keys = MysteryBox::GetKeyCount(), all = MysteryBox::totalKeyStorageValue;
            isUnlocked = MysteryBox::MysteryBoxUnlocked();
            isWaiting = isMysteryBoxFull();
            unlockLevel = MysteryBoxLevel;
            // Both numbers are cast, because a division of integers would keep the bar at 0 until
            // the box is full. With 2 keys of 3, the bar stands at 0.67 and the text reads "2 /
            // 3". The other stalls don't touch the bar or this text.
            progressFiller->amount = float(keys) / float(all);
            progressText->text = std::to_string(keys) + " / " + std::to_string(all);
            progressTextInTab->text = MysteryBox::textInTab();
            break;
        }
        case Tab::PlayTime:
            isUnlocked = PlayTime::PlayTimeRewardUnlocked();
            isWaiting = PlayTime::isRewardReady();
            unlockLevel = PlayTime::unlockLevel;
            progressTextInTab->text =
                isWaiting ? GetLocalizedString("A reward is ready!") : PlayTimeRewardController::untilNextReward();
            break;
        case Tab::Spinner:
            isUnlocked = SpinWheels::IsUnlocked();
            isWaiting = SpinWheels::IsFreeSpinAvailable();
            unlockLevel = SpinWheels::UnlockLevel;
            progressTextInTab->text =
                isWaiting ? GetLocalizedString("A spin is free!") : BaseTimer::text(SpinWheels::untilFreeSpin());
            break;
    }
    // Exactly one of the two objects is active at a time.
    LockedObject->setActive(!isUnlocked);
    UnLockedObject->setActive(isUnlocked);
    // A feature can have something waiting before its level is reached, so the notification also
    // needs the unlock.
    NotificationObj->setActive(isUnlocked && isWaiting);
    // Holds the level that is needed, for example "Level 34" for the mystery box. It is written in
    // both states.
    UnlockedText->text = GetLocalizedString("Level {0}", unlockLevel);
}

void FreeRewardTab::Open() {
    // Returning here leaves this popup open below the wheel, which is the case that TryClosePanel
    // checks for. The other two stalls close it first.
    if (tab == Tab::Spinner) {  // it opens above the stalls
        openPopup<SpinnerEventHandler>();
        return;
    }
    FreeRewardPanelHandler::instance->ClosePanel();
    if (tab == Tab::MysteryBox)
        MysteryBoxHandler::OpenMysteryBox();
    else
        openPopup<PlayTimeRewardController>();
}

// ---- the ads

void WatchADTab::WatchAds() { FreeAds::WatchAds(watchAdrewardIcon); }

// The text spells out the number of ads, so it must be changed together with
// FreeAds::AdsForBooster.
void WatchADTab::ShowInfo() {
    showRewardInfo(boosterImage->object(),
                   {.text = translatable("Once You've seen five ads,you will get this reward.")});
}

void WatchADTab::onUpdate(float) {
    // The cast comes before the division: 3 ads of 5 give 0.6, where integers would give 0.
    progressImage->amount = float(FreeAds::Progress()) / FreeAds::AdsForBooster;
    progressText->text = std::to_string(FreeAds::Progress()) + " / " + std::to_string(FreeAds::AdsForBooster);
    boosterImage->picture = service<RewardCatalogue>().GetRewardSprite(FreeAds::Booster());
    // The button gives way to the waiting sign until an ad has loaded. onOpening asks for one.
    const bool isReady = GameUtilities::IsRewardedVideoAdReady();
    watchButton->setActive(isReady);
    waiting->setActive(!isReady);
}

// ---- the popup

bool FreeRewardPanelHandler::IsUnlocked() {
    // The comparison is strict: a stored 4 is still locked, and 5 opens the feature.
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) > LastLevelWithout;
}

void FreeRewardPanelHandler::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // The day is stored before the popup opens, so the offer's condition already fails for the
    // rest of the day, even if the game ends while the popup is showing.
    AutoOpenDay(LastAutoOpenDay_FreeRewardPanel).store();
    // Set before OpenPanel, so that the callback is in place however soon the popup closes.
    CloseAction = std::move(closeCallback);
    OpenPanel();
}

void FreeRewardPanelHandler::TryClosePanel() {
    // The pointer is null if the wheel's popup isn't built, which counts as closed.
    const auto* wheel = builtPopup<SpinnerEventHandler>();
    if (!wheel || !wheel->isOpen()) ClosePanel();
}

void FreeRewardPanelHandler::onOpening() {
    // Taken before the player can collect anything here; onClosed takes the matching balance at
    // the end.
    service<PanelSnapshots>().InitPanelOpenBalance();
    GameUtilities::LoadRewardedAd();
    // The view is put at the far end and then sent back to the start, so that the row of stalls
    // passes by. Without the wait for a frame, the scroller would work with a layout that isn't
    // finished.
    run(*this, [this]() -> Routine {
        co_await nextFrame();  // the stalls know their places
        scroller->scrollTo({1, 0});
        scroller->scrollTo({0, 0}, 1);
    });
}

// Each take needs the drop in onHidden, with the same owner.
void FreeRewardPanelHandler::onShown() { state<BalancesInView>().coins.take(*this); }
void FreeRewardPanelHandler::onHidden() { state<BalancesInView>().coins.drop(*this); }
void FreeRewardPanelHandler::onClosed() { service<PanelSnapshots>().InitPanelCloseBalance("FreeRewardPanel", false); }

// ---- on the map

void startFreeRewards() {
    // The functions themselves are handed over, not their results, so the map can ask again
    // whenever it needs the current state.
    state<MapFeatures>().add("FreeRewards", {.isUnlocked = FreeRewardPanelHandler::IsUnlocked,
                                             .hasPrize = hasPrize,
                                             .label =
                                                 [] {
                                                     return FreeCoins::IsCollectButtonAvailable()
                                                                ? GetLocalizedString("Free!")
                                                                : BaseTimer::text(FreeCoins::Left());
                                                 },
                                             .arrived = PlayTime::startCounting});
    // The claim check includes the unlock, so coins that are ready before level 5 aren't
    // announced.
    state<NewsFeed>().add(
        {.EventName = "FreeCoins",
         .Name = translatable("Free Coins"),
         .Description = translatable("Coins gather while you wait"),
         .ClaimDescription = translatable("Your free coins are ready"),
         .Icon = "icon_piggy_bank",
         .checkIsActiveEvent = FreeRewardPanelHandler::IsUnlocked,
         .checkEventClaim =
             [] { return FreeRewardPanelHandler::IsUnlocked() && FreeCoins::IsCollectButtonAvailable(); },
         .EventUnlockedClick = [] { openPopup<FreeRewardPanelHandler>(); }});
    // isMysteryBoxFull already contains the unlock check, so it needs no wrapper here.
    state<NewsFeed>().add({.EventName = "MysteryBox",
                           .Name = translatable("Mystery Box"),
                           .Description = translatable("Three keys open the box"),
                           .ClaimDescription = translatable("Your mystery box is full"),
                           .Icon = "icon_mystery_box#whole",
                           .checkIsActiveEvent = MysteryBox::MysteryBoxUnlocked,
                           .checkEventClaim = isMysteryBoxFull,
                           .EventUnlockedClick = [] { MysteryBoxHandler::OpenMysteryBox(); }});
    state<AutoOpenOffers>().add(
        AutoOpenOfferType::FREE_COINS, {.wanted = []() -> IBasePanelOpenConditionInterface* {
            // All three conditions must hold: the level is reached, the coins are ready, and the
            // popup hasn't opened by itself today. If the coins become ready a second time on the
            // same day, the popup stays closed.
            const bool isDue = FreeRewardPanelHandler::IsUnlocked() && FreeCoins::IsCollectButtonAvailable() &&
                               !AutoOpenDay(LastAutoOpenDay_FreeRewardPanel).isToday();
            // hasPopup is asked before getPopup; null means that there is nothing to open now.
            return isDue && hasPopup<FreeRewardPanelHandler>() ? &getPopup<FreeRewardPanelHandler>() : nullptr;
        }});
}

}  // namespace vantorel
