/*
 * Shows the refill of CandyRefill in a popup and on a button of the map; the rules and the saved
 * state stay there. Both views call CandyRefill::Update() and read the state anew in onUpdate(),
 * so a button handler changes the refill and leaves the texts to the next update. The popup opens
 * by a tap or from the arrival queue, which hands over a callback that has to run when the popup
 * closes. startCandyStore() connects the store with the news feed, the arrival offers and the wins
 * of levels.
 */
#include "shop/candy/candy_store.h"

#include <algorithm>
#include <utility>

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/services/panel_snapshots.h"
#include "core/services/rewarded_ad.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "engine/scene/game.h"
#include "events/news/news_feed.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/map/level_screen_bottom_notification_setter.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "shop/candy/candy_refill.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/shortage_popups.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(CandyStore)
DEFINE_COMPONENT(CandyStoreButton)

namespace {

SAVE_KEYS(IsFirstTimeUnlocked_Candy, LastAutoOpenDay_Candy)

constexpr int JarLevels = 5;

/// Returns the view of the jar: "level_0" is empty and "level_5" is full.
std::string jarView() {
    // With 7 of 20 candies, 7 * 5 / 20 is 1, so the jar shows level_1. A single candy of 20 would
    // give 0 but is raised to 1, so that only an empty store shows an empty jar. More candies than
    // the capacity show level_5.
    const int part = CandyRefill::Stored() * JarLevels / std::max(CandyRefill::Capacity(), 1);
    return "candy_jar#level_" + std::to_string(std::clamp(part, CandyRefill::Stored() > 0 ? 1 : 0, JarLevels));
}

}  // namespace

// True only while the highest level equals the booster's level, so a player who has passed it
// without this visit no longer gets it.
bool CandyStore::IsFirstTimeUnlocked() {
    return !SPrefs::HasKey(IsFirstTimeUnlocked_Candy) &&
           service<RewardCatalogue>().GetBoosterUnlockedAt(RewardType::CandyBooster) ==
               SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
}

// A ready refill of which only 3 candies fit doesn't count: it brings no notification and isn't
// collected on closing.
bool CandyStore::IsCandyClaimAvailable() {
    return CandyRefill::isReady() && CandyRefill::collectable() == CandyRefill::Candies;
}

bool CandyStore::HasNewsFeedClaim() { return CandyRefill::IsUnlocked() && IsCandyClaimAvailable(); }

// ---- opening and closing

void CandyStore::OpenLollipopStore() {
    if (!CandyRefill::IsUnlocked()) return;
    hand->setActive(IsFirstTimeUnlocked());
    OpenPanel();
}

void CandyStore::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // The day is stored before the check of the lock, so a call that opens nothing counts too.
    AutoOpenDay(LastAutoOpenDay_Candy).store();
    // The queue gets its callback even when nothing opens, or it would wait for a popup that never
    // closes.
    if (!CandyRefill::IsUnlocked()) return closeCallback();
    actionCloseCallback_ = std::move(closeCallback);
    OpenLollipopStore();
    // This must follow the opening, because OpenLollipopStore() reads the key to decide whether to
    // show the hand.
    SPrefs::SetInt(IsFirstTimeUnlocked_Candy, 1);
}

void CandyStore::onCreated() {
    finishPrice->text = std::to_string(CandyRefill::FinishPrice);
    hand->setActive(false);
}

void CandyStore::onOpening() {
    CandyRefill::Update();
    // Fills the texts and pictures now, so that the popup doesn't open with old ones.
    onUpdate(0);
    service<PanelSnapshots>().InitPanelOpenBalance();
    GameUtilities::LoadRewardedAd();
}

/// Everything here costs diamonds.
void CandyStore::onShown() { SideDiamondCoinPanel::instance->holdBalances({{RewardType::Diamond}}, *this); }
void CandyStore::onHidden() { SideDiamondCoinPanel::instance->dropBalances(*this); }

void CandyStore::onClosed() {
    hand->setActive(false);
    service<PanelSnapshots>().InitPanelCloseBalance("LollipopPanel", false);
    // The member is emptied before the call, so the callback runs once, and a popup that it opens
    // can set a new one.
    if (const auto callback = std::exchange(actionCloseCallback_, nullptr)) callback();
}

void CandyStore::CloseLollipopStore() {
    if (!IsCandyClaimAvailable()) return ClosePanel();
    Collect();
    // Leaves the candies time to start their flight from the jar before the popup closes.
    afterReal(*this, .4, [this] { ClosePanel(); });
}

void CandyStore::onUpdate(float) {
    CandyRefill::Update();
    const bool isReady = CandyRefill::isReady();
    for (const auto& part : ready) part->setActive(isReady);
    for (const auto& part : waiting) part->setActive(!isReady);
    watchAd->setActive(GameUtilities::IsRewardedVideoAdReady());
    clock->text = isReady ? GetLocalizedString("Ready!") : BaseTimer::text(CandyRefill::untilReady());
    jar->picture = jarView();
    // The parent is switched, not only the text, so that whatever surrounds the number disappears
    // with it.
    room->object().parent()->setActive(CandyRefill::collectable() > 0);
    room->text = "+" + std::to_string(CandyRefill::collectable());
    stock->text = std::to_string(CandyRefill::Stored()) + "/" + std::to_string(CandyRefill::Capacity());
    nextCapacity->text = std::to_string(CandyRefill::Capacity() + CandyRefill::Candies);
    upgradeCost->text = std::to_string(CandyRefill::UpgradeCost());
}

// ---- the buttons

void CandyStore::ClaimRewardButtonClick() {
    // Of a refill of 5, a room of 0 explains the full storage, 1 to 4 asks first because the rest
    // of the refill is lost, and 5 collects at once.
    hand->setActive(false);
    if (CandyRefill::collectable() == 0)
        sayThatStorageIsFull();
    else if (CandyRefill::collectable() < CandyRefill::Candies)
        askToCollectWhatFits();
    else
        Collect();
}

void CandyStore::sayThatStorageIsFull() {
    DynamicConfirmationPopupController::instance->OpenPopup(
        translatable("Storage Full"), translatable("Use some candies in a level, or upgrade your storage."), {[] {}},
        "candy_jar#level_5");
}

void CandyStore::askToCollectWhatFits() {
    const std::string question = GetLocalizedString("You can store {0} CupCake at once. Collect {1} now!",
                                                    CandyRefill::Capacity(), CandyRefill::collectable());
    // The answer comes later, so Collect() works out again how many candies fit instead of relying
    // on the number in the question.
    DynamicConfirmationPopupController::instance->OpenPopup(translatable("Lollipop Store"), question,
                                                            {[this] { Collect(); }, [] {}}, "candy_jar#level_3");
}

void CandyStore::Collect() {
    // Plays the sound only when candies were paid; a refill that isn't ready or has no room stays
    // silent.
    if (CandyRefill::Collect(jar->object())) SoundManager::PlayGameplayAudios(SoundManager::COIN_ADD_SPARKLE);
}

void CandyStore::UpgradeByDiamond() {
    if (CandyRefill::collectable() == 0) return sayThatStorageIsFull();  // the diamonds would buy nothing
    if (!CandyRefill::finishNow(*finishButton))
        ToastMessageController::ShowToastMessage(translatable("You don't have enoungh diamonds!"));
}

/// Each upgrade costs more than the one before, so the second tap of a double tap buys nothing.
void CandyStore::UpgradeStorageByCoins() {
    constexpr double DoubleTap = .5;
    // The pause of half a second is in real time and follows only a successful upgrade, so a
    // failed try doesn't block the next tap.
    if (gameClock().realTime < nextUpgrade_) return;
    if (CandyRefill::raiseCapacity(*upgradeButton)) {
        nextUpgrade_ = gameClock().realTime + DoubleTap;
        return;
    }
    if (actionCloseCallback_) {  // the player wants diamonds now, not the next popup of the arrival queue
        // Dropping the callback keeps onClosed() from going on with the queue, whose remaining
        // popups are cleared as well.
        actionCloseCallback_ = nullptr;
        UiPanelOpener::Instance->ClearAllAutoSequence();
    }
    // This is set before ClosePanel(), so that it is in place when the closing begins.
    CloseAction = [] { NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop(); };
    ClosePanel();
}

void CandyStore::WatchAds() {
    // The lambda captures nothing of the store, so the reward doesn't depend on the popup still
    // being there after the ad.
    watchAdFor(WatchAdTypes::CandyStoreHourDecrease, [] { CandyRefill::skipSlots(CandyRefill::SlotsForAd); });
}

// ---- the button on the map

void CandyStoreButton::onStart() {
    // The gift comes before the first onUpdate(), which thus already sees the candies. It also
    // reaches a player who got to the level before this button started.
    CandyRefill::giveUnlockGift();
    if (const auto& dots = LevelScreenBottomNotificationSetter::instance) dots->watch(*notification);
    onUpdate(0);
}

void CandyStoreButton::onUpdate(float) {
    CandyRefill::Update();
    const bool isUnlocked = CandyRefill::IsUnlocked();
    lock->setActive(!isUnlocked);
    if (!isUnlocked)
        label->text =
            GetLocalizedString("Level {0}", service<RewardCatalogue>().GetBoosterUnlockedAt(RewardType::CandyBooster));
    else
        label->text =
            CandyRefill::isReady() ? GetLocalizedString("Collect") : BaseTimer::text(CandyRefill::untilReady());
    const bool isNews = CandyStore::HasNewsFeedClaim();
    // Goes on only when the state changes, so the notifications aren't checked again at every
    // update.
    if (notification->active() == isNews) return;
    notification->setActive(isNews);
    if (const auto& dots = LevelScreenBottomNotificationSetter::instance) dots->CheckForNotification();
}

void CandyStoreButton::Open() { CandyStore::instance->OpenLollipopStore(); }

void startCandyStore() {
    GameDelegates::onLevelWin().listen(CandyRefill::giveUnlockGift);
    state<NewsFeed>().add({.EventName = "LollipopStore",
                           .Name = translatable("Lollipop Store"),
                           .Description = translatable("Collect free candies every four hours"),
                           .ClaimDescription = translatable("Your free candies are ready"),
                           .Icon = "icon_lollipop",
                           .checkIsActiveEvent = CandyRefill::IsUnlocked,
                           .checkEventClaim = CandyStore::HasNewsFeedClaim,
                           .EventUnlockedClick = [] { CandyStore::instance->OpenLollipopStore(); }});
    // The function returns the popup to open, or null for none. The first visit after the unlock
    // ignores the day; otherwise a whole refill must be waiting and the store must not have been
    // offered yet today. InitialPanelOpenCall() saves both marks that are read here.
    state<AutoOpenOffers>().add(
        AutoOpenOfferType::FREE_CANDY, {.wanted = []() -> IBasePanelOpenConditionInterface* {
            if (!hasPopup<CandyStore>() || !CandyRefill::IsUnlocked()) return nullptr;
            const bool isWaiting = CandyStore::IsCandyClaimAvailable() && !AutoOpenDay(LastAutoOpenDay_Candy).isToday();
            return CandyStore::IsFirstTimeUnlocked() || isWaiting ? &getPopup<CandyStore>() : nullptr;
        }});
}

}  // namespace vantorel
