/*
 * Runs the shop's popup: which tab it opens on, which cards it shows and what happens when it
 * closes. OpenPanel may refuse and limits the tab, while ForceOpenPanel does the opening for both.
 * The tabs other than boosters and coins share one scrolling list, so changing between them is a
 * matter of scrolling, which onUpdate completes once the layout is known. The openers near the end
 * connect the shop to the arrival queue, whose callback has to be called even if the shop stays
 * closed.
 */
#include "shop/panel/purchase_panel_controller.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/services/panel_snapshots.h"
#include "core/services/purchases.h"
#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "progression/downloads/all_truck_downloader_pop.h"
#include "progression/upgrades/upgrade_controller.h"
#include "rewards/ads/short_on_currency.h"
#include "rewards/balances/balances_in_view.h"
#include "shop/monthly/monthly_offer_pack_manager.h"
#include "shop/offers/offer_panel_script.h"
#include "shop/panel/package_item.h"
#include "shop/store/checkout_popup.h"
#include "ui/arrival/offer_sounds.h"
#include "ui/outside_pages.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/popup_size.h"
#include "ui/popups/shortage_popups.h"
#include "ui/sound/sound_manager.h"
#include "ui/top_panel_objects.h"
#include "ui/widgets/main_tabs.h"

namespace vantorel {

DEFINE_COMPONENT(PurchasePanelController)

namespace {

constexpr int FramesOfLayout = 2;  // until a list that has just been shown knows its size
constexpr float SnapSeconds = .4f, MoreSeconds = .7f;

// Asks only for a popup that has been built already; one that was not cannot be open.
template <class Popup>
bool isPopupOpen() {
    const Component* popup = builtPopup(Popup::componentType());
    return popup && popup->object().need<PopOpenCloseAnim>().isOpen();
}

}  // namespace

// ---- opening and closing

bool PurchasePanelController::isRefused() {
    // The popup about missing coins blocks the shop only while the upgrade panel is open as well.
    const auto& upgrades = UpgradeController::instance;
    const bool isUpgradeOffered = upgrades && upgrades->IsUpgradePanelOpen() && isPopupOpen<NotEnoughCoinsController>();
    return isPopupOpen<SortOnDiamondsPanel>() || isPopupOpen<CheckoutPopup>() || isUpgradeOffered;
}

bool PurchasePanelController::OpenPanel(int tab) {
    if (isRefused()) return false;
    // Tabs without a page of their own, JustForU included, fall back to the packs here. Only
    // ForceOpenPanel can select JustForU.
    const bool hasOwnPage = Panel(tab) == Panel::Booster || Panel(tab) == Panel::Coin;
    ForceOpenPanel(hasOwnPage ? Panel(tab) : Panel::Package);
    return true;
}

void PurchasePanelController::ForceOpenPanel(Panel tab) {
    currentPanelOpen = tab;
    // Has to be read before OpenPanel changes it. Only a fresh opening folds the further offers
    // away; changing the tab of an open shop leaves them as they are.
    const bool wasOpen = isOpen();
    OpenPanel();
    UpdatePanel();
    UpdateButton();
    if (!wasOpen) ResetMoreOfferButton();
}

void PurchasePanelController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // Holds a single callback, for the next closing; another call replaces it.
    panelCloseCall = std::move(closeCallback);
}

void PurchasePanelController::onCreated() {
    boosters->setPrices(shopCards().boosterPrices);
    // Any purchase may have switched the ads off, the bundle included, so each grant checks the
    // card again.
    state<Purchases>().granted.listen(*this, [this](const Purchase&, const auto&) { UpdateNoAdsButton(); });
    // A theme can begin or be hidden while the shop is open, so the card follows both signals.
    state<MonthlyOfferPackDataChange>().listen(*this, [this] { updateMonthlyOffer(); });
    state<MonthlyOfferPackVisibleOver>().listen(*this, [this] { updateMonthlyOffer(); });
}

void PurchasePanelController::onOpening() {
    panel->scale = Vec2{1, 1} * popupSize(*panel);
    // Paired with the drop in onClosed; a change to one needs the other.
    state<BalancesInView>().coins.take(*this);
    SoundManager::PlayGameplayAudios(OfferSounds::OFFER_POPUP_SPARKLE);
    service<PanelSnapshots>().InitPanelOpenBalance();
    if (const auto& downloads = AllTruckDownloaderPop::instance) downloads->HidePop();
}

void PurchasePanelController::onClosed() {
    state<BalancesInView>().coins.drop(*this);
    service<PanelSnapshots>().InitPanelCloseBalance("PurchasePanel", false);
    if (const auto& downloads = AllTruckDownloaderPop::instance) downloads->showAgain();
    // The member is emptied before the call, so the callback runs once and may itself open the
    // shop with a new one. The return also keeps the diamonds popup below from opening while
    // somebody waits for the closing.
    if (const auto callback = std::exchange(panelCloseCall, nullptr)) return callback();
    if (hasPopup<SortOnDiamondsPanel>() && state<Scenes>().name() == "LevelScene" &&
        !service<TutorialState>().IsTutorialAvailable() && !OpenPopupContainer::CheckTutorialIsRunning())
        SortOnDiamondsPanel::instance->OpenSortOnDiamondsPanel();
}

// ---- the tabs

void PurchasePanelController::UpdatePanel() {
    const bool showsBoosters = currentPanelOpen == Panel::Booster, showsCoins = currentPanelOpen == Panel::Coin;
    boosters->SetPanel(showsBoosters);
    coins->SetPanel(showsCoins);
    packages->SetPanel(!showsBoosters && !showsCoins);
    // The shared list needs its layout before it can scroll to a card. The pages for boosters and
    // coins set 0, which also cancels a scroll that was still waiting.
    snapping_ = showsBoosters || showsCoins ? 0 : FramesOfLayout;
    sawFirstCards_ = false;
}

void PurchasePanelController::UpdateButton() {
    for (size_t i = 0; i < buttonsText.size(); i++) {
        // The texts must be in the order of Panel, as the tab's value is compared with their
        // index.
        const bool isSelected = i == size_t(currentPanelOpen);
        buttonsText[i]->colour = isSelected ? Colour() : Colour::hex(0x8A4A3A);
        buttonsText[i]->outline = isSelected ? Colour::hex(0x0C3F4C) : Colour::hex(0, 0);
        if (isSelected) moveToX(*selectedBgImage, buttonsText[i]->object().parent()->position.x, .2f).realTime();
    }
}

void PurchasePanelController::onUpdate(float) {
    // Set to 2, it falls to 1 in the first update and to 0 in the second, which scrolls. At 0 the
    // first test stops it from scrolling again.
    if (snapping_ > 0 && --snapping_ == 0) {
        const bool fromStart = currentPanelOpen == Panel::JustForU;
        packages->SnapTo(fromStart ? packages->MyPackageScroller->content->child(0) : *firstPack, SnapSeconds);
    }
    // Scrolling from the first cards to the packs selects their tab, but not the other way round.
    constexpr float PacksBegin = .3f;
    if (currentPanelOpen != Panel::JustForU || !packages->MyPackageScroller->moving()) return;
    if (packages->MyPackageScroller->scrollPosition().x <= PacksBegin) {
        // Position .1 marks the first cards as seen; moving on to .35 then selects the tab of the
        // packs.
        sawFirstCards_ = true;
        return;
    }
    // When JustForU is chosen with the list at .8, the scroll back passes positions above .3.
    // Without this check the tab would jump to the packs at once.
    if (!sawFirstCards_) return;  // still on the way to them
    currentPanelOpen = Panel::Package;
    // UpdatePanel is left out on purpose of the scroll: it would start a new snap and pull the
    // list away from where the player moved it.
    UpdateButton();
}

// ---- the cards

void PurchasePanelController::MoreOffersButtonClick() {
    setMoreOffers(true);
    // Gives the cards the indices 0, 1, 2 and so on, in the order of the sequence.
    for (size_t i = 0; i < afterMoreBtnSequence.size(); i++) afterMoreBtnSequence[i]->setIndex(int(i));
    run(*this, [this]() -> Routine {
        // The cards have only just been shown, so the end of the list is not known until the
        // layout has caught up.
        for (int i = 0; i < FramesOfLayout; i++) co_await nextFrame();
        packages->MyPackageScroller->scrollTo({1, 0}, MoreSeconds);
    });
}

void PurchasePanelController::ResetMoreOfferButton() { setMoreOffers(false); }

void PurchasePanelController::setMoreOffers(bool shown) {
    for (const auto& card : MoreOffers) card->setActive(shown);
    MoreOfferButton->setActive(!shown);
    // The panel needs both the unfolded offers and its setting.
    offerPanel->setActive(shown && ShowOfferPanel.get());
    // These two come last, so that their own conditions decide even for a card that is also among
    // MoreOffers.
    updateMonthlyOffer();
    UpdateNoAdsButton();
}

void PurchasePanelController::updateMonthlyOffer() {
    const auto& themes = MonthlyOfferPackManager::Instance;
    // Without a manager there is no theme, and the card stays hidden.
    monthlyOffer->setActive(themes && themes->isVisible());
}

void PurchasePanelController::UpdateNoAdsButton() { NoAdsPanel->setActive(!GameUtilities::IsPurchasedNoAds()); }

void PurchasePanelController::buyNoAds() { state<Purchases>().buy("no_ads"); }

void PurchasePanelController::OpenDiscordLink() { service<OutsidePages>().open(ExtentionMethods::getCommunityLink()); }

// ---- the arrival queue

namespace {

/// Returns whether the shop opened and keeps the callback. Otherwise the callback has been called.
bool openFromQueue(std::function<void()> closeCallback) {
    const auto& shop = PurchasePanelController::instance;
    // On a refusal the callback is called right away, so the queue can go on. It is moved into the
    // shop only after the shop has opened.
    if (!shop || !shop->OpenPanel(int(PurchasePanelController::Panel::Package))) return closeCallback(), false;
    shop->InitialPanelOpenCall(std::move(closeCallback));
    return true;
}

}  // namespace

void PurchasePanelAutoOpener::InitialPanelOpenCall(std::function<void()> closeCallback) {
    openFromQueue(std::move(closeCallback));
}

void GiftOfTheDayPanelAutoOpener::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // OpenPanel would turn JustForU into the packs, so the shop opens there first and is then
    // switched. It is open by then, so the further offers are not reset again.
    if (openFromQueue(std::move(closeCallback)))
        PurchasePanelController::instance->ForceOpenPanel(PurchasePanelController::Panel::JustForU);
}

void DailyRewardAutoOpener::InitialPanelOpenCall(std::function<void()> closeCallback) {
    auto* shop = builtPopup<PurchasePanelController>();
    // Does not open the shop: it only waits for one that is already open, and otherwise lets the
    // queue go on at once.
    if (!shop || !shop->isOpen()) return closeCallback();
    shop->InitialPanelOpenCall(std::move(closeCallback));
}

// ---- the ways into the shop

void openWaysIntoShop() {
    using Panel = PurchasePanelController::Panel;
    TopPanelObjects::shopWanted().listen([](int tab) {
        // The instance is looked up at each request, as there may be no shop at that time.
        if (PurchasePanelController::instance) PurchasePanelController::instance->OpenPanel(tab);
    });
    NotEnoughDiamondsPop::diamondsWanted().listen([] {
        // Goes past isRefused, so the shop opens even while one of those popups is open.
        if (PurchasePanelController::instance) PurchasePanelController::instance->ForceOpenPanel(Panel::Package);
    });
    state<MainTabs>().add(MapPage::Shop, {.open = []() -> PopOpenCloseAnim* {
                              PurchasePanelController& shop = *PurchasePanelController::instance;
                              // A null result tells the tabs that the shop was refused.
                              return shop.OpenPanel(int(Panel::Package)) ? &shop : nullptr;
                          }});
    state<Purchases>().granted.listen([](const Purchase&, const auto&) { refreshBoosterToggles(); });
}

}  // namespace vantorel
