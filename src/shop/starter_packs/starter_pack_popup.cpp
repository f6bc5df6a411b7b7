/*
 * Sells the current starter pack through a popup and a button with a countdown, and connects both
 * to the rest of the game. StarterPackScript decides which pack is on offer and keeps it in the
 * save; the code here asks it to choose, then shows the result. Its two signals make the button
 * refresh itself after a choice or a purchase. startStarterPacks() registers the packs with
 * Purchases, so a grant goes through grantPack() whether or not the popup is there.
 */
#include "shop/starter_packs/starter_pack_popup.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/services/purchases.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/ending/ending_signals.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/level_panel_promos.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(CommonOfferPackPanelController)
DEFINE_COMPONENT(StarterPackHomeButtonUI)

namespace {

constexpr int FirstAutoOpenLevel = 12;

StarterPackScript& starterPacks() { return state<StarterPackScript>(); }

bool mayOpenByItself() {
    const int reached = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
    const int truck = AlwaysAliveScript::instance->CurrentTruckIndex;
    // The level right after the truck's start is left out: with a start of 20, the popup stays
    // closed while the highest level is 21.
    return !StarterPackScript::IsNewTruckUnlocked() && reached >= FirstAutoOpenLevel &&
           reached != state<TrucksLevelMaintain>().CurrentTruckStart(truck) + 1 &&
           !OpenPopupContainer::IsActiveAnyPopup();
}

}  // namespace

// ---- the popup

void CommonOfferPackPanelController::SpawnStarterPack() {
    // The choice has to come first, because it may replace a pack whose time is over or that was
    // bought; the next line then reads the new record.
    starterPacks().ChooseStarterPackOffer();
    if (starterPacks().GetStarterPackOfferPackData()) OpenPanel();
}

void CommonOfferPackPanelController::onOpening() {
    StarterPackStaticVariables::ResetCounter();
    const OfferPackData* const pack = starterPacks().GetStarterPackOfferPackData();
    // The first pack stands in when the save has no readable record, so the popup has something to
    // show however it was opened.
    SetUI(pack ? *pack : starterPacks().allAvalibleOffers().front());
}

void CommonOfferPackPanelController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // The callback must be used on every path, because the caller waits for it: it runs at once if
    // the popup doesn't open, and otherwise moves to CloseAction.
    if (!mayOpenByItself()) return closeCallback();
    SpawnStarterPack();
    if (!isOpen()) return closeCallback();
    CloseAction = std::move(closeCallback);
}

void CommonOfferPackPanelController::onClosed() { state<AutoOpenOffers>().UpdateLastOfferTime(); }

void CommonOfferPackPanelController::SetUI(const OfferPackData& pack) {
    currentOpenPack = &pack;
    const auto look = std::ranges::find(looks, pack.id, &StarterPackLook::id);
    // A pack without an entry in looks keeps the pictures and colours that the popup had before.
    if (look != looks.end()) {
        colours->show(look->colour);
        back->picture = look->pack + "#back";
        front->picture = look->pack + "#front";
        // The images of the popup set the count: at() throws if the look lists fewer foods, and
        // further foods are ignored.
        for (size_t i = 0; i < foods.size(); i++) foods[i]->picture = look->foods.at(i);
    }
    headerText->text = GetLocalizedString(pack.offerName);
    rewards->show(pack.giveRewards);
    price->SetPriceText(pack.product);
    end_ = starterPacks().offerEnd();
    // Fills in the timer right away instead of at the next frame. It needs the new end_, so it
    // comes after that line.
    onUpdate(0);
}

void CommonOfferPackPanelController::onUpdate(float) {
    const Span left = end_ - GameUtilities::Now();
    // A frame can come after the end, so the text stops at zero instead of showing a negative
    // time.
    timerText->text = BaseTimer::text(std::max(left, Span{}));
    if (left <= Span{} && isPopupOn && !isOpenClose) ClosePanel();  // the next pack is on sale now
}

// Orders the pack that SetUI() stored, not the one on record now, which may have changed since.
// SetUI() must have run before, as the pointer starts as null.
void CommonOfferPackPanelController::Buy() { state<Purchases>().buy(currentOpenPack->product); }

// ---- the button on the map

void StarterPackHomeButtonUI::onStart() {
    starterPacks().onStarterPackInitialized.listen(*this, [this] { Refresh(); });
    starterPacks().onStarterPackPurchased.listen(*this, [this] { Refresh(); });
    StartTimer();
}

/// The player may have been away for longer than the offer lasts.
void StarterPackHomeButtonUI::onPause(bool isPaused) {
    if (!isPaused) StartTimer();
}

void StarterPackHomeButtonUI::StartTimer() {
    // Choosing a pack raises onStarterPackInitialized and so refreshes the button already. The
    // call below is for the case in which the current pack stays or none can be chosen.
    starterPacks().CheckForStarterPackInit();
    Refresh();
}

/// The timer also runs while a bought pack hides the button, because the next pack follows at its end.
void StarterPackHomeButtonUI::Refresh() {
    const bool hasOffer = starterPacks().IsCurrentStarterPackInVisibleTime();
    buttonParent->setActive(hasOffer && !starterPacks().IsCurrentOfferPurchased());
    offerTimer_.reset();
    // Without an offer no timer runs, so the button stays hidden until a signal, a resume or a new
    // start calls this again.
    if (!hasOffer) return;
    offerTimer_ = std::make_unique<BaseTimer>(*this, starterPacks().offerEnd() - GameUtilities::Now());
    offerTimer_->TimeUpdate.listen(*this, [this](const std::string& left) { timerText->text = left; });
    // Closes the circle: the end of one pack chooses the next, and the refresh that follows starts
    // a new countdown.
    offerTimer_->TimerOver.listen(*this, [this] { StartTimer(); });
    timerText->text = offerTimer_->GetRemainingTimeString();
}

void StarterPackHomeButtonUI::Open() {
    // The time is cut to whole seconds, so a pack with 0.9 seconds left already counts as over.
    if (starterPacks().GetRemaningTime() < 1)
        ToastMessageController::ShowToastMessage(translatable("Wait For Next Offer To Start Soon!"));
    else
        CommonOfferPackPanelController::instance->SpawnStarterPack();
}

// ---- the start of the run

namespace {

std::vector<RewardDataType> grantPack(const OfferPackData& pack) {
    starterPacks().OnPurchaseComplete(pack)->listen([] {
        // A purchase can be delivered while no popup has been built, so there may be nothing to
        // close.
        if (auto* popup = builtPopup<CommonOfferPackPanelController>()) popup->ClosePanel();
    });
    return pack.giveRewards;
}

// popupToOpen() relies on the first check, since it calls getPopup() only after this returned
// true.
bool isOnSale() { return hasPopup<CommonOfferPackPanelController>() && starterPacks().CanShowAnyStarterPack(); }

IBasePanelOpenConditionInterface* popupToOpen() {
    return isOnSale() ? &getPopup<CommonOfferPackPanelController>() : nullptr;
}

void noteFirstLoss() {
    // Only the first loss from the second truck on writes the marker; after that CanShow() is true
    // and later losses change nothing.
    if (SPrefs::GetInt(DBKeys::LastTruckUnlocked) >= 2 && !StarterPackStaticVariables::CanShow())
        StarterPackStaticVariables::InitializeShow();
}

}  // namespace

void startStarterPacks() {
    // Every pack is registered, not just the one on offer, so a purchase that arrives after the
    // offer has changed is still granted. The lambda holds a reference into the pack table, which
    // must stay loaded as long as Purchases can call it.
    for (const OfferPackData& pack : starterPacks().allAvalibleOffers())
        state<Purchases>().add(pack.product, {.grant = [&pack](const Purchase&) { return grantPack(pack); }});
    state<AutoOpenOffers>().add(AutoOpenOfferType::STARTER_PACK, {.wanted = popupToOpen});
    const auto open = [] { CommonOfferPackPanelController::instance->SpawnStarterPack(); };
    state<LevelPanelPromos>().add(LevelPanelButtonType::STARTER_PACK, {.isAvailable = isOnSale, .open = open});
    state<EndingSignals>().lost.listen(noteFirstLoss);
}

}  // namespace vantorel
