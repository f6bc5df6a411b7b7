/*
 * Shows the treasure's boards and turns taps into claims. A tap goes from the top card to its
 * panel, which picks the way to claim by the card's type and hands it to TreasureBoards. The
 * result comes back through the claimed signal, waits in unseen_, and is animated by one routine
 * at a time. cards_ and shown_ describe what the screen shows, so they may lag behind the saved
 * index until the routine or Open catches up. While the routine runs, taps on a claim, tab changes
 * and CloseSaleOfferPanel have no effect.
 */
#include "shop/treasure/endless_treasure_controller.h"

#include <algorithm>
#include <utility>

#include "ads_analytics/ads/ad_placements.h"
#include "core/game_utilities.h"
#include "core/services/ads_service.h"
#include "core/services/panel_snapshots.h"
#include "core/session/always_alive_script.h"
#include "core/store/save_key.h"
#include "core/time/base_timer.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "shop/treasure/treasure_cycle.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(SaleOfferCardHandler)
DEFINE_COMPONENT(TreasurePanelController)
DEFINE_COMPONENT(EndlessTreasureController)

namespace {

SAVE_KEYS(LastAutoOpenDay_EndlessTreasure)

constexpr size_t ShownBesideBag = 2;  // of the rewards in it

}  // namespace

// ---- a card

void SaleOfferCardHandler::SetUpOffer(const TreasureCard& card, bool isLocked) {
    card_ = card;
    isLocked_ = isLocked;
    const bool isBag = TreasureBoards::isBag(card);
    bag->setActive(isBag);
    // A bag stands for whatever doesn't fit: with five rewards, two appear beside it. A bag for
    // sale with a single reward shows just that one.
    const size_t shown = std::min(card.giveRewards.size(), isBag ? ShownBesideBag : card.giveRewards.size());
    for (size_t i = 0; i < shown; i++) {
        if (i > 0) create("shop/treasure/plus", *rewards);
        create("shop/treasure/reward", *rewards).need<RewardView>().Show(card.giveRewards[i]);
    }
    if (card.offerType == SaleOfferCardType::InAppPurchase)
        price->SetPriceText(TreasureBoards::productOf(card.bundleName));
    tick->setActive(false);
    glow->object().setActive(false);
    SetMyButtonStatus();
}

// Greying, hiding and shrinking the button all rely on this choice. A type that is neither free
// nor watchAd gets the buy button.
Object& SaleOfferCardHandler::button() const {
    if (card_.offerType == SaleOfferCardType::free) return *freeButton;
    return card_.offerType == SaleOfferCardType::watchAd ? *adButton : *buyButton;
}

void SaleOfferCardHandler::SetMyButtonStatus() {
    for (const auto& each : {freeButton, adButton, buyButton}) each->setActive(&*each == &button());
    // Grey is just the look. OfferButtonClick refuses the tap.
    button().need<Image>().grey = isLocked_ ? 1 : 0;
    lockedAdIcon->setActive(isLocked_);
    adIcon->setActive(!isLocked_);
    lock->setActive(isLocked_);
    background->picture = isLocked_ ? "panel_card" : "panel_card#selected";
}

void SaleOfferCardHandler::OfferButtonClick() {
    if (isLocked_) return ToastMessageController::ShowToastMessage(translatable("Claim Previous Offers First!!"));
    // The card doesn't claim by itself, because the panel knows its index and whether an animation
    // is running.
    object().getInParents<TreasurePanelController>()->Claim();
}

void SaleOfferCardHandler::SeeAllGiftItem() { showRewardInfo(*bag, {.rewards = card_.giveRewards}); }

void SaleOfferCardHandler::playClaim(const std::shared_ptr<Payout>& payout) {
    const auto views = rewards->allInChildren<RewardView>();
    // Pairs rewards and views by position and stops at the shorter list.
    for (size_t i = 0; i < payout->rewards().size() && i < views.size(); i++) {
        create("rewards/sparkles", views[i]->picture->object());
        SideDiamondCoinPanel::instance->Move(payout, payout->rewards()[i], views[i]->object().worldPosition());
    }
}

Tween SaleOfferCardHandler::PlayTickMarkAnim() {
    tick->setActive(true);
    // Starts from nothing, so that the tick can grow once the button has shrunk: .1 s and then .5
    // s, .6 s in all.
    tick->scale = {};
    create("rewards/sparkles", *tick->parent()).setWorldPosition(tick->worldPosition());
    return Sequence(object())
        .append(scaleTo(button(), 0, .1f).ease(Ease::Linear))
        .append(scaleTo(*tick, 1, .5f).ease(Ease::OutBack))
        .realTime();
}

Tween SaleOfferCardHandler::PlayUnlockOfferAnim() {
    constexpr float Height = 90, Seconds = 1;
    isLocked_ = false;
    SetMyButtonStatus();
    lock->setActive(true);  // it still has to jump off
    glow->object().setActive(true);
    glow->colour.a = 1;
    const Vec2 above = lock->position + Vec2{0, Height};
    // The lock rises and turns from 0 to .5 s and shrinks from .5 to 1 s, while the glow fades
    // over the whole second.
    return Sequence(object())
        .append(moveTo(*lock, above, Seconds / 2))
        .join(turnBy(*lock, -25, Seconds / 2))
        .join(fadeTo(*glow, 0, Seconds))
        .insert(Seconds / 2, scaleTo(*lock, 0, Seconds / 2).ease(Ease::InBack))
        .realTime()
        .then([this] {
            lock->setActive(false);
            glow->object().setActive(false);
        });
}

// ---- a board

void TreasurePanelController::onWake() {
    state<TreasureBoards>().claimed.listen(*this, [this](const TreasureClaim& claim) {
        // The signal carries the claims of all boards. A panel out of sight can drop its own,
        // since Open rebuilds the cards from the saved index.
        if (claim.board != panel || !object().activeInTree()) return;
        unseen_.push_back(claim);
        // A claim that arrives during the animation needs no second routine: the running one takes
        // it from the queue.
        if (!IsAnimationPlaying()) animating_ = playClaims();
    });
}

void TreasurePanelController::onDisable() { unseen_.clear(); }

void TreasurePanelController::Claim() {
    if (IsAnimationPlaying()) return;
    if (TreasureBoards::GetCurrentOfferCount(panel) != shown_) return Open();  // a new round has begun meanwhile
    auto& boards = state<TreasureBoards>();
    // Here shown_ equals the saved index, so the claim is for the card that the player sees on
    // top.
    switch (boards.card(panel, shown_).offerType) {
        case SaleOfferCardType::free:
            return boards.claimFree(panel, shown_);
        case SaleOfferCardType::watchAd:
            return boards.watchAd(panel, shown_);
        case SaleOfferCardType::InAppPurchase:
            return boards.buy(panel, shown_);
    }
}

SaleOfferCardHandler& TreasurePanelController::CreateOfferCard(int place) {
    // place counts from the top of the screen, index along the chain. With ten cards and shown_ at
    // 8, place 3 gives 11 % 10 = 1.
    const int index = (shown_ + place) % state<TreasureBoards>().length(panel);
    Object& made = create("shop/treasure/card", *holder, "CardOffer_" + std::to_string(index));
    made.position = allInitialPosition.at(size_t(place))->position;
    auto& card = made.need<SaleOfferCardHandler>();
    card.SetUpOffer(state<TreasureBoards>().card(panel, index), place > 0);
    // Appends, so callers have to create the cards from the top downwards.
    cards_.emplace_back(&card);
    return card;
}

/// Does nothing when the cards are already right, so that the player finds a board as it was.
void TreasurePanelController::showCurrentCards() {
    const int next = TreasureBoards::GetCurrentOfferCount(panel);
    if (shown_ == next && !cards_.empty()) return;
    for (const auto& card : std::exchange(cards_, {})) destroy(card->object());
    // Has to be set before the loop, because CreateOfferCard counts from it.
    shown_ = next;
    for (int place = 0; place < CardsShown; place++) CreateOfferCard(place);
}

void TreasurePanelController::Open() {
    constexpr float GrowTime = .25f, Gap = .06f;
    // The cards are about to match the saved index. An old claim played afterwards would move them
    // on once too often.
    unseen_.clear();
    showCurrentCards();
    float delay = 0;
    for (const auto& card : cards_) {
        Object& object = card->object();
        // Ends a growth or move that is still running, which would otherwise work against the new
        // one.
        killTweens(object);
        object.scale = {};
        scaleTo(object, 1, GrowTime).ease(Ease::OutBack).delay(delay).realTime();
        // The sixth card starts after 5 * .06 = .3 s and is full size at .55 s.
        delay += Gap;
    }
}

/// Shows each claim in turn: its rewards, a tick, the next card's unlocking, and how all cards move up.
Routine TreasurePanelController::playClaims() {
    constexpr float MoveTime = .35f;
    while (!unseen_.empty()) {
        // Taken out of the queue before the first wait, since Open or onDisable may clear the
        // queue during one.
        const TreasureClaim claim = std::exchange(unseen_.front(), {});
        unseen_.pop_front();
        const Ref<SaleOfferCardHandler> claimed = cards_.front();
        if (claim.payout) claimed->playClaim(claim.payout);
        // Rewards in a box hold up the tick until the player has emptied it. Those without a box
        // fly while the tick appears.
        if (claim.boxShown) {
            const Answer<bool> emptied;
            claim.boxShown->listen(*this, [emptied] { emptied.give(true); });
            co_await emptied;
        }
        // A card bought before the chain began again gives its rewards, but the top card is still
        // to be claimed and stays.
        if (!claim.isNextCard) continue;
        co_await claimed->PlayTickMarkAnim();
        cards_.pop_front();
        // Moves on together with cards_, so that shown_ remains the index of the front card. After
        // the last one it returns to 0.
        shown_ = (shown_ + 1) % state<TreasureBoards>().length(panel);
        co_await cards_.front()->PlayUnlockOfferAnim();
        // Isn't awaited, so the claimed card shrinks while the others move. The callback keeps its
        // own reference, as cards_ no longer has one.
        scaleTo(claimed->object(), 0, .2f).realTime().then([claimed] { destroy(claimed->object()); });
        // Five cards are left, and each goes to the place above: the former second card is now at
        // 0.
        for (size_t place = 0; place < cards_.size(); place++)
            moveTo(cards_[place]->object(), allInitialPosition[place]->position, MoveTime)
                .ease(Ease::InOutQuad)
                .realTime();
        // Fills the free sixth place. With shown_ just moved from 2 to 3, this is card 8 in a
        // longer chain.
        Object& last = CreateOfferCard(CardsShown - 1).object();
        last.scale = {};
        // Takes .2 + .3 = .5 s, longer than the .35 s of the moves, so the next claim begins with
        // all cards in place.
        co_await scaleTo(last, 1, .3f).ease(Ease::OutBack).delay(.2f).realTime();
    }
}

// ---- the screen

bool EndlessTreasureController::IsMatchLastAutoOpenDay() {
    return AutoOpenDay(LastAutoOpenDay_EndlessTreasure).isToday();
}

void EndlessTreasureController::SetLastAutoOpenDay() { AutoOpenDay(LastAutoOpenDay_EndlessTreasure).store(); }

void EndlessTreasureController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // Stored just on this way in: OpenSaleOfferPanel alone leaves the day as it was.
    SetLastAutoOpenDay();
    CloseAction = std::move(closeCallback);
    OpenSaleOfferPanel();
}

void EndlessTreasureController::onOpening() {
    StaticEndlessTreasureEventTimer::EventOpenOnce();
    service<PanelSnapshots>().InitPanelOpenBalance();
    GameUtilities::LoadRewardedAd();
    show(CurrentPanel);
    // Fills in the countdown at once, instead of leaving the old text until the next update.
    onUpdate(0);
}

void EndlessTreasureController::onShown() { state<BalancesInView>().coins.take(*this); }
void EndlessTreasureController::onHidden() { state<BalancesInView>().coins.drop(*this); }

void EndlessTreasureController::onClosed() {
    service<PanelSnapshots>().InitPanelCloseBalance("EndlessTreasurePanel", false);
    service<AdsService>().intertitialAdType = nameOf(IntertitialAdType::EndlessTreasure);
    service<AdsService>().OnLevelWin(AlwaysAliveScript::instance->ThiscurrentLevel, false);
}

void EndlessTreasureController::CloseSaleOfferPanel() {
    if (!current().IsAnimationPlaying()) ClosePanel();
}

void EndlessTreasureController::SetCurrentPanel(int board) {
    // A tap on the tab that is already open is ignored too, or its cards would grow in again.
    if (board != int(CurrentPanel) && !current().IsAnimationPlaying()) show(SidePanels(board));
}

void EndlessTreasureController::show(SidePanels board) {
    // Comes first, because current() below uses it to find the board to open.
    CurrentPanel = board;
    selectTab(boards, int(board));
    headerText->text = GetLocalizedString(TreasureBoards::boardName(board));
    Object& header = *headerText->object().parent();
    header.scale = {.6f, 1};
    scaleTo(header, 1, .4f).ease(Ease::OutBack).realTime();
    current().Open();
}

void EndlessTreasureController::onUpdate(float) {
    inPanelTimer->text = BaseTimer::text(StaticEndlessTreasureEventTimer::timeLeft());
}

}  // namespace vantorel
