/*
 * Leads the player through the popups around the plate table: the entry, burnt food, leaving and
 * the rewards. They share the one run that the event holds, and ask it anew instead of keeping its
 * state. The entry starts a run and opens the table once it has closed itself. After burnt food
 * the player pays, watches an ad or gives up. Leaving hands over to the rewards popup, which ends
 * the run. Paying and storing come before the flights of diamonds and rewards, which only show
 * what has already happened.
 */
#include "events/solo/pick_plate/pick_plate_popups.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/services/rewarded_ad.h"
#include "core/store/my_db.h"
#include "events/solo/pick_plate/pick_plate_table.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/reward_sounds.h"
#include "rewards/reward_sprite_controller.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/shortage_popups.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(PickPlateEventFreePlayController)
DEFINE_COMPONENT(PickPlateEvent_GameOverController)
DEFINE_COMPONENT(PickPlateEvent_ExitPopupController)
DEFINE_COMPONENT(PickPlatEvent_WinController)

namespace {

constexpr double SpentDiamondsFly = .8;  // seconds until they have arrived

PickPlateEvent& event() { return *state<StartChecks>().find<PickPlateEvent>(); }

void setFilled(const RewardView& card, bool filled) {
    card.picture->object().setActive(filled);
    card.amount->object().setActive(filled);
}

void closeTable() {
    if (auto* table = builtPopup<PickPlateEvent_PlayAreaController>()) table->ClosePanel();
}

}  // namespace

// ---- the entry

void PickPlateEventFreePlayController::onOpening() {
    event().giveUp();  // a run whose table is gone
    // Set once for each opening, and used by every refresh until the popup closes.
    midnight_ = GameUtilities::Now().midnight() + Span::days(1);
    Start_Timer();
}

void PickPlateEventFreePlayController::onClosed() { state<BalancesInView>().coins.drop(*this); }

void PickPlateEventFreePlayController::refresh() {
    const bool isFree = event().IsFreePlay();
    FreeButton->setActive(isFree);
    freeNote->setActive(isFree);
    PurchaseButton->setActive(!isFree);
    NextRewardOnText->object().parent()->setActive(!isFree);
    DiamondsCountText->text = std::to_string(PickPlateEvent::PurchaseDiamond);
    if (isFree) return;
    // The balance matters only when the game costs something. The timer repeats this call each
    // second, and onClosed drops it.
    state<BalancesInView>().coins.take(*this);
    const bool isLastDay = event().timer().GetEventEndDateTime() < midnight_;
    NextRewardOnText->text =
        isLastDay ? GetLocalizedString("The event ends in") : GetLocalizedString("Next free game in");
    DailyTimerText->text = WeekMonthlyEventTimer::textUntil(midnight_);
}

Routine PickPlateEventFreePlayController::Start_Timer() {
    // Once a run has started, the end of the event no longer closes the popup, because the table
    // is about to open. Otherwise each pass first checks the event, and then refreshes the buttons
    // and the countdown.
    for (; event().run() || !leaveWhenOver(); co_await realSeconds(1)) refresh();
}

void PickPlateEventFreePlayController::FreeButtonClick() {
    // This also fails on a second tap, when a run is already there. leaveWhenOver then does
    // nothing as long as the event is running.
    if (event().startFree())
        sitDown();
    else
        leaveWhenOver();
}

/// Says that the event is over if it has ended while the popup was open.
bool PickPlateEventFreePlayController::leaveWhenOver() {
    if (event().isRunning()) return false;
    ClosePanel();
    event().tap();
    return true;
}

void PickPlateEventFreePlayController::PurchaseButtonClick() {
    // After a purchase the popup stays open while the diamonds fly, and a tap in that time must
    // not count.
    if (event().run() || leaveWhenOver()) return;
    if (MyDB::GetRewardData(RewardType::Diamond) < PickPlateEvent::PurchaseDiamond) {
        // Set before closing, so that the shortage popup follows this one instead of covering it.
        CloseAction = [] { NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop(); };
        return ClosePanel();
    }
    if (!event().startPaid()) return;
    service<RewardShow>().showSpent(RewardType::Diamond, *PurchaseButton);
    sitDown();
}

/// The table opens when this popup has closed, however that happens.
void PickPlateEventFreePlayController::sitDown() {
    UiPanelOpener::Instance->ClearAllAutoSequence();  // nothing else may open over the table
    CloseAction = [] { openPopup<PickPlateEvent_PlayAreaController>(); };
    // A free run closes the popup without a wait, and a paid one after .8 seconds, when the
    // diamonds have arrived.
    afterReal(*this, event().run()->IsFreeTurn ? 0 : SpentDiamondsFly, [this] { ClosePanel(); });
}

void PickPlateEventFreePlayController::testFreePlay() {
    PickPlateEvent::testFreePlay();
    refresh();
}

// ---- burnt food

void PickPlateEvent_GameOverController::onCreated() {
    BackCloseEvent.set([] {});  // the back key must not give everything up
}

void PickPlateEvent_GameOverController::onOpening() {
    const PickPlateRun* run = event().run();
    // Without a run there is nothing to continue or to lose.
    if (!run) return ClosePanel();
    // One ad is allowed in each run, so the button goes once it has been used.
    PlayOnAdButton->setActive(!run->isAlreadyWatched);
    RewardItemsInBox->show(run->CollectedRewardsList());
    DiamondCountText->text = std::to_string(event().DiamondCount());
    state<BalancesInView>().coins.take(*this);
}

void PickPlateEvent_GameOverController::onClosed() { state<BalancesInView>().coins.drop(*this); }

void PickPlateEvent_GameOverController::GiveUpButtonClick() {
    if (!event().isBurnt()) return;  // the player has just paid
    // Drops the run without exitAndClaim, so the rewards shown in the box are not stored.
    event().giveUp();
    ClosePanel();
    closeTable();
}

void PickPlateEvent_GameOverController::PlayonDiamondButton() {
    if (!event().isBurnt()) return;
    // Asks for the balance first, because playonDiamond only returns false and can't open the
    // shortage popup.
    if (MyDB::GetRewardData(RewardType::Diamond) < event().DiamondCount())
        return NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
    // The run goes on at once, and the popup follows when the diamonds have landed.
    event().playonDiamond();
    service<RewardShow>().showSpent(RewardType::Diamond, *PlayOnDiamond);
    afterReal(*this, SpentDiamondsFly, [this] { goOn(); });
}

void PickPlateEvent_GameOverController::PlayOnWatchAdButton() {
    if (!event().isBurnt()) return;
    // The popup may be gone when the ad ends. WatchAdCompleted is called first, so the run goes on
    // even then, and only the popup's own part is left out.
    watchAdFor(WatchAdTypes::PickYouPlateEventContinue, [self = Ref(this)] {
        if (event().WatchAdCompleted() && self) self->goOn();
    });
}

void PickPlateEvent_GameOverController::goOn() {
    ClosePanel();
    // Fetched after this popup has been told to close, because the table may be open or closed at
    // this point.
    auto& table = getPopup<PickPlateEvent_PlayAreaController>();
    if (table.isOpen())
        table.playAgain();
    else
        table.OpenPanel();  // another popup has closed it, and the player has paid for this step
}

// ---- leaving

void PickPlateEvent_ExitPopupController::OpenExitPopup(bool isRewardExit) {
    normalTxt->setActive(!isRewardExit);
    rewardTxt->setActive(isRewardExit);
    // A reward exit needs a run, whose rewards fill the tray; the plain exit clears it.
    tray->show(isRewardExit ? event().run()->CollectedRewardsList() : std::vector<RewardDataType>());
    OpenPanel();
}

void PickPlateEvent_ExitPopupController::ExitAndClaimClick() {
    ClosePanel();
    // The run must outlast the closing of the table, because the rewards popup still has to claim
    // it.
    closeTable();
    getPopup<PickPlatEvent_WinController>().OpenGameWinPopup();
}

// ---- the rewards

void PickPlatEvent_WinController::OpenGameWinPopup() {
    const PickPlateRun* run = event().run();
    if (!run) return;
    // Read before exitAndClaim, which ends the run and leaves this pointer without a target.
    const bool isBigWin = run->state() == PickPlateRun::State::Cleared;
    payout_ = event().exitAndClaim();
    // A run that gathered nothing has no rewards to show, so only the table closes.
    if (!payout_) return closeTable();
    SoundManager::PlayGameplayAudios(RewardSounds::daily_reward_collect_spk);
    RewardItemsInBox->show(payout_->rewards());
    // fly() empties the cards one by one, so they are filled again for this prize.
    for (const auto& card : RewardItemsInBox->cards()) setFilled(*card, true);
    BigWinHeader->setActive(isBigWin);
    RewardsHeader->setActive(!isBigWin);
    celebration->setActive(isBigWin);
    // Comes after payout_ is set, because onOpening chooses the counters by it.
    OpenPanel();
}

void PickPlatEvent_WinController::ClaimRewardClick() {
    // Takes the payout out of the popup, so that a second tap finds none and starts no second
    // flight.
    if (payout_) fly(std::exchange(payout_, nullptr));
}

/// Lets the rewards fly from their cards, one after another.
Routine PickPlatEvent_WinController::fly(std::shared_ptr<Payout> payout) {
    constexpr double Stagger = .1, LastFlightSeconds = .8;
    const std::vector<Ref<RewardView>> cards = RewardItemsInBox->cards();
    for (size_t i = 0; i < cards.size(); i++) {
        // Card and reward share the index, so the box must not have more cards than the payout has
        // rewards; at() would throw.
        SideDiamondCoinPanel::instance->Move(payout, payout->rewards().at(i),
                                             cards[i]->picture->object().worldPosition());
        co_await realSeconds(Stagger);
        // The card empties a moment after its reward has taken off. Three rewards leave at 0, .1
        // and .2 seconds, and the popup closes at about 1.1.
        setFilled(*cards[i], false);
    }
    payout.reset();
    // Leaves the last reward time to land before its counter goes with the popup.
    co_await realSeconds(LastFlightSeconds);
    ClosePanel();
    closeTable();
}

/// Brings in the counters to which the rewards will fly.
void PickPlatEvent_WinController::onOpening() {
    // The rewards have been stored already, so the counters are held back until the flights
    // arrive.
    if (payout_) SideDiamondCoinPanel::instance->holdBalances(payout_->rewards(), *this);
}

void PickPlatEvent_WinController::onClosed() {
    // Closing without a claim loses nothing, because exitAndClaim has already stored the prize.
    payout_.reset();
    SideDiamondCoinPanel::instance->dropBalances(*this);
}

}  // namespace vantorel
