/*
 * Runs the upgrade screen, which replaces the map behind a fake loading screen. Opening builds one
 * card for each item of the current truck's menu, selects the advised one, and after loading
 * celebrates new items and starts tutorials. A purchase arrives through UpgradeBought, animates
 * its card and then refreshes the panel and the advice. The selected card in chosen_ and the card
 * list are shared by these steps, and InitializeUpgrades has to fill them before the others use
 * them. Leaving undoes what opening took, and provideUpgradeScreen lets other code open the screen
 * through an interface.
 */
#include "progression/upgrades/upgrade_controller.h"

#include <algorithm>
#include <tuple>

#include "core/progress/game_data_save.h"
#include "core/services/panel_snapshots.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/start/new_level_panel.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "rewards/balances/balances_in_view.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradeController)

static constexpr double CoverSeconds = .2;  // until the loading screen covers the map

void UpgradeController::onWake() { firstWins(instance, *this); }

void UpgradeController::onStart() {
    // Lifts the silence that an earlier purchase put on essential advice.
    state<UpgradeAdvice>().chooseAnew();
    state<UpgradeBought>().listen(*this, [this](const ItemMaster& item, const UpgradePrice&) { bought(item); });
}

void UpgradeController::onLateUpdate(float) {
    if (!IsUpgradePanelOpen()) return;
    // Repeated each frame, because ResetRecommendation moves the badge to the advised item, for
    // example after a purchase.
    if (stopAutoRecommendForHint) markTutorialsChoice();
    // The hint that more rows follow needs a list taller than its view, and disappears once 90% is
    // scrolled.
    const bool isLonger = rows->content->size.y > rows->object().size.y;
    more->setActive(isLonger && rows->scrollPosition().y < .9f);
}

// ---- opening and closing

void UpgradeController::OnUpgradeButtonClicked() {
    // The game may leave this scene meanwhile.
    Sceneloader::instance->FakeLoadingScreen(change(true), [self = Ref<UpgradeController>(this)] {
        if (self) self->OnUpgradeSceneLoadComplete();
    });
}

Routine UpgradeController::change(bool open) {
    // The canvas is switched after this wait, so that the change happens behind the loading
    // screen.
    co_await realSeconds(CoverSeconds);
    open ? ChangeToUpgradeScene() : leave();
}

void UpgradeController::ChangeToUpgradeScene() {
    upgradeCanvas->object().setActive(true);
    upgradeCanvas->AddThisPopup(false);
    // Both takes need their drop in leave(), with the same owner. Anything else taken here needs a
    // partner there too.
    state<BalancesInView>().coins.take(*this);
    state<BalancesInView>().plusButtons.take(*this);
    const LevelToStart& next = NewLevelPanel::instance->CurrentSelectedLevel();
    LevelText->text = next.kind == LevelToStart::BonusLevel ? GetLocalizedString("Round", next.number)
                                                            : GetLocalizedString("Play level {0}", next.level);
    InitializeUpgrades();
}

void UpgradeController::OnUpgradeSceneLoadComplete() {
    celebrateNewItems();
    startTutorials();
}

bool UpgradeController::isCardMoving() const {
    return std::ranges::any_of(upgradeItemHandlerList, [](const auto& card) { return card->isAnimating(); });
}

void UpgradeController::ContinueButtonClicked() {
    // The end of a card's animation calls revealed(), which redraws the panel and the advice, so
    // the screen stays until no card moves.
    if (isCardMoving())
        return ToastMessageController::showToastOver(*title, translatable("Item is Upgrading Please wait!"));
    Sceneloader::instance->FakeLoadingScreen(change(false), [] {
        auto& game = state<StaticGameVariables>();
        game.ForceOpenUpgrade = false;
        // Panels that open by themselves are held back during a bonus level or a tutorial, and
        // need the opener to exist at this later moment.
        if (!game.BonusLevelOn && !OpenPopupContainer::CheckTutorialIsRunning() && UiPanelOpener::Instance)
            UiPanelOpener::Instance->ShowAutoOpenPanels();
    });
    service<PanelSnapshots>().InitPanelCloseBalance(PanelSnapshots::UpgradeContinueButtonPress, false);
}

void UpgradeController::leave() {
    upgradeCanvas->RemoveThisPopup();
    upgradeCanvas->object().setActive(false);
    state<BalancesInView>().coins.drop(*this);
    state<BalancesInView>().plusButtons.drop(*this);
}

/// Returns to the map and offers the download when the level's truck is missing.
void UpgradeController::LevelButtonClick() {
    const LevelToStart& level = NewLevelPanel::instance->CurrentSelectedLevel();
    const int truck = state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(level.level);
    // The truck is checked just for ordinary truck levels. Levels of the event and bonus levels go
    // straight to Start().
    if (level.kind != LevelToStart::Truck || service<TruckPacks>().IsAvailableInLocal(truck))
        NewLevelPanel::instance->Start();
    else
        Sceneloader::instance->FakeLoadingScreen(change(false), [truck] {
            if (const auto& map = LevelsAndTruckViewController::instance) map->OpenTruck(truck);
        });
}

// ---- for tutorials

void UpgradeController::startTutorials() {
    constexpr int CoinsForTutorials = 800;
    const auto* tutorials = object().getInChildren<TutorialGroup>();
    // With 799 coins nothing is queued. The next opening of the screen checks again.
    if (!tutorials || SPrefs::GetInt(DBKeys::GameTotalCoins) < CoinsForTutorials) return;
    tutorials->queue();
    service<TutorialState>().StartTutorial();
}

UpgradeItemHandler* UpgradeController::GetUpgradeItemData(const std::string& ID) const {
    for (const auto& card : upgradeItemHandlerList)
        if (card->itemMaster().ItemID == ID) return card.get();
    // A null result makes StepUpgradeItemClick fall back to its own button.
    return nullptr;
}

void UpgradeController::SetRecommendToItem(UpgradeItemHandler& card) {
    // Remembered so that onLateUpdate can restore the badge while stopAutoRecommendForHint is set.
    tutorialsChoice_ = &card;
    markTutorialsChoice();
    rows->reveal(card.object());
}

void UpgradeController::markTutorialsChoice() {
    for (const auto& card : upgradeItemHandlerList) card->recommended->setActive(card == tutorialsChoice_);
}

// Returns a reference into the menu. An unknown id, or an item already at upgrade level 3 or
// higher, gives the item with the lowest required level instead, so the tutorial still has
// something to offer.
const ItemMaster& UpgradeController::SetSideUpgradeForTutorial(const std::string& Id) {
    const TruckMenu* menu = currentMenu();
    if (!menu || menu->items.empty()) throw DataError("the truck has no items to upgrade");
    for (const ItemMaster& item : menu->items)
        if (item.ItemID == Id && upgradeLevel(item) <= 2) return item;
    return *std::ranges::min_element(menu->items, {}, &ItemMaster::_MinimumLevelRequiredForUpgrade);
}

// ---- the cards

void UpgradeController::InitializeUpgrades() {
    service<PanelSnapshots>().InitPanelOpenBalance();
    Object& list = *rows->content;
    for (Object* old : list.children()) {
        old->setActive(false);
        destroy(*old);
    }
    upgradeItemHandlerList.clear();
    const TruckMenu* menu = currentMenu();
    // Without a kitchen on this device the list stays empty, and the rest, which needs a first
    // card, is skipped.
    if (!menu) return;

    std::vector<const ItemMaster*> items;
    for (const ItemMaster& item : menu->items) items.push_back(&item);
    // Sorts pointers, so the menu keeps its own order. Row decides before column: row 1, column 3
    // comes before row 2, column 1.
    std::ranges::sort(items, {}, [](const ItemMaster* item) { return std::tuple(item->Row, item->Column); });
    for (const ItemMaster* item : items) {
        auto& card = create("progression/upgrade_card", list, item->ItemID).need<UpgradeItemHandler>();
        card.Initialize(*item);
        upgradeItemHandlerList.push_back(&card);
    }
    const ItemMaster* advised = state<UpgradeAdvice>().offered();
    // Items are matched by address here and in bought(), so the advice and the cards must refer to
    // the same loaded menu.
    auto first =
        std::ranges::find_if(upgradeItemHandlerList, [&](const auto& card) { return &card->itemMaster() == advised; });
    // The first card is selected if nothing is advised or the advised item has no card.
    OpenUpgradePanel(first == upgradeItemHandlerList.end() ? *upgradeItemHandlerList.front() : **first);
    ResetRecommendation();
    // The new cards need their places before the list can scroll to one of them.
    layoutNow(list);
    rows->scrollTo({0, 0});
    rows->reveal(upgradeItemHandlerList.front()->object());
}

void UpgradeController::OpenUpgradePanel(UpgradeItemHandler& chosen) {
    for (const auto& card : upgradeItemHandlerList) card->setSelected(card == &chosen);
    // Kept so that bought() and revealed() can refresh the panel for the same card later.
    chosen_ = &chosen;
    upgradePanelHandler->coinTarget = &chosen.itemImage->object();
    upgradePanelHandler->SetInfo(chosen.itemMaster(), chosen.isUpgrading());
}

void UpgradeController::ResetRecommendation() {
    const auto& chef = state<UpgradeAdvice>();
    const ItemMaster* item = chef.offered();
    // If no item is advised, item is null and matches no card, which clears every badge.
    for (const auto& card : upgradeItemHandlerList) card->recommended->setActive(&card->itemMaster() == item);
    if (!item)
        advice->text = GetLocalizedString("Your kitchen is in top shape!");
    else if (chef.HasEssentialAvailable())
        advice->text = GetLocalizedString("Time for an upgrade: {0}!", GetLocalizedString(item->_ItemName()));
    else
        advice->text = GetLocalizedString("I would upgrade this next: {0}.", GetLocalizedString(item->_ItemName()));
}

/// Animates the items that were unlocked since the last visit.
void UpgradeController::celebrateNewItems() {
    const int truck = AlwaysAliveScript::instance->CurrentTruckIndex;
    const UpgradeData* known = state<GameDataSave>().GetUpgradeData(truck);
    std::vector<std::string> found;
    for (const auto& card : upgradeItemHandlerList) {
        const ItemMaster& item = card->itemMaster();
        // Without saved upgrade data for the truck, each unlocked item counts as new.
        if (isUpgradeLocked(item) || (known && known->IsUpgradeUnlocked(item.ItemID))) continue;
        // The delay grows with the items found so far, so the first starts at once, the second
        // after .08 and the third after .16 seconds.
        card->ShowItemUnlockAnimationEffect(.08f * float(found.size()));
        found.push_back(item.ItemID);
    }
    // Saving the ids keeps these items from being celebrated again at the next visit.
    if (!found.empty()) state<GameDataSave>().SaveUnlockedItems(truck, found);
}

void UpgradeController::bought(const ItemMaster& item) {
    // Purchases can also happen while the screen is closed. They need nothing here, since opening
    // it builds the cards anew.
    if (!IsUpgradePanelOpen()) return;
    for (const auto& card : upgradeItemHandlerList)
        if (&card->itemMaster() == &item) card->ShowItemAnimationEffect([this, card] { revealed(*card); });
    // Comes after the animation is started, because the panel is also told whether the chosen card
    // is upgrading.
    OpenUpgradePanel(*chosen_);
}

void UpgradeController::revealed(const UpgradeItemHandler& card) {
    OpenUpgradePanel(*chosen_);
    // The purchase has silenced essential(), so the badge now goes to a recommended item, or to
    // none.
    ResetRecommendation();
    // The player may have selected another card during the animation. The panel then shows that
    // item, and the effects for the bought one are left out.
    if (chosen_ != &card) return;
    sparks->play();
    Object& picture = upgradePanelHandler->itemImage->object();
    punch(picture, picture.scale, {.3f, .3f}, .5f, 3).realTime();
}

void provideUpgradeScreen() {
    // A thin adapter without state. It looks the controller up at each call, so it can be provided
    // before a controller exists, and calls made without one do nothing.
    struct Screen : UpgradeScreen {
        void ChangeToUpgradeScene() override {
            if (UpgradeController::instance) UpgradeController::instance->ChangeToUpgradeScene();
        }
        void OnUpgradeSceneLoadComplete() override {
            if (UpgradeController::instance) UpgradeController::instance->OnUpgradeSceneLoadComplete();
        }
    };
    provide<UpgradeScreen>(std::make_unique<Screen>());
}

}  // namespace vantorel
