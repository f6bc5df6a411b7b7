/*
 * Chooses what the main screen shows and switches to it. Each change of map or bonus round goes
 * through show(), which updates the background, the levels and the bonus state together and then
 * raises the signal. It is reached directly at the start, after a wait for pictures from the list
 * or for a bonus round, or behind the loading screen through OpenTruck and change().
 * StartLoadingLevelSelection limits the truck first, whereas a truck chosen from the list is
 * passed on as it is.
 */
#include "progression/map/levels_and_truck_view_controller.h"

#include <algorithm>
#include <utility>

#include "core/session/always_alive_script.h"
#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/truck_update_check.h"
#include "leveldata/truck_packs.h"
#include "progression/map/all_truck_tab_initializer.h"
#include "progression/map/bonus_rounds.h"
#include "progression/map/levels_initializer.h"
#include "progression/map/ls_background_script.h"
#include "progression/map/not_enough_keys_popup_controller.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(LevelsAndTruckViewController)

namespace {

// This is also false while the list has not been built yet.
bool isListOpen() {
    const auto* list = builtPopup<AllTruckTabInitializer>();
    return list && list->isOpen();
}

/// After a lost round, the upgrades of its truck open.
int truckOfBonusLevel() {
    const bool keepsTruck = state<StaticGameVariables>().ForceOpenUpgrade;
    return keepsTruck ? AlwaysAliveScript::instance->CurrentTruckIndex : BonusRounds::randomTruck();
}

}  // namespace

void LevelsAndTruckViewController::onWake() {
    firstWins(instance, *this);
    // A finished download goes through OpenTruck's checks again rather than straight to the map.
    downloader->TruckDownloaded.listen(*this, [this](int truck) { OpenTruck(truck); });
}

void LevelsAndTruckViewController::onStart() {
    const int truck = AlwaysAliveScript::instance->CurrentTruckIndex;
    if (state<StaticGameVariables>().BonusLevelOn) return show(truckOfBonusLevel(), true);
    StartLoadingLevelSelection(truck);
    if (truck <= TruckDownloads::TrucksAvailableInLocal) return;
    // An installed truck without an update needs no list on arrival, so nothing is queued.
    if (AssetBundleDownloader::IsAvailableInLocal(truck) && !TruckUpdateCheck::IsCurrentTruckUpdateAvailable()) return;
    UiPanelOpener::Instance->IsLevelSCrollAdded = true;
    UiPanelOpener::Instance->InsertInQueue(this);
}

void LevelsAndTruckViewController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    run(*this, [closeCallback = std::move(closeCallback)]() -> Routine {
        co_await openPopup<AllTruckTabInitializer>().untilClosed();
        UiPanelOpener::Instance->IsLevelSCrollAdded = false;
        closeCallback();
        if (service<TutorialState>().IsTutorialAvailable()) UiPanelOpener::Instance->ShowAutoOpenPanels();
    });
}

void LevelsAndTruckViewController::StartLoadingLevelSelection(int truck) {
    // The inner max keeps the upper limit at 1 or more, since clamp needs ordered limits. The loop
    // then steps down to an installed truck: with 5 unlocked and 1 to 3 installed, a request for 7
    // becomes 5 and then 3. Truck 1 is accepted unchecked.
    truck = std::clamp(truck, 1, std::max(1, SPrefs::GetInt(DBKeys::LastTruckUnlocked)));
    while (truck > 1 && !service<TruckPacks>().IsAvailableInLocal(truck)) truck--;
    show(truck, false);
}

void LevelsAndTruckViewController::StartLoadingBonusLevel() { showWhenReady(truckOfBonusLevel(), true); }

/// The player may close the list meanwhile, and then stays on the map.
Routine LevelsAndTruckViewController::showWhenReady(int truck, bool isBonusLevel) {
    const bool wasListOpen = isListOpen();
    co_await LS_BackgroundScript::instance->untilReadyFor(truck);
    // If the list was opened or closed during the wait, the player has moved on, and the request
    // is dropped.
    if (isListOpen() == wasListOpen) show(truck, isBonusLevel);
}

void LevelsAndTruckViewController::show(int truck, bool isBonusLevel) {
    AlwaysAliveScript::instance->ChanceCurrentTruckIndex(truck);
    LS_BackgroundScript::instance->UpdateBackGround(truck);
    // The levels must be laid out before the signal, because MapTruck parks on it and reads the
    // map's truck and current button.
    LevelsInitializer::instance->InitializeLevels(truck);
    BonusLevelStaticVariables::RaiseOnBonusLevelStatusUpdate(isBonusLevel);
    if (auto* list = builtPopup<AllTruckTabInitializer>()) list->ClosePanel();
    shown.raise();
}

bool LevelsAndTruckViewController::isInView() {
    const auto& loader = Sceneloader::instance;
    return !OpenPopupContainer::IsActiveAnyPopup() && !(loader && loader->LoadingCanvas->object().active());
}

void LevelsAndTruckViewController::StartLoadingTruckSelection() { AllTruckTabInitializer::instance->OpenPanel(); }

void LevelsAndTruckViewController::OpenTruck(int truck) {
    // Locked is tested before missing, so a download is offered only for an unlocked truck.
    if (truck > SPrefs::GetInt(DBKeys::LastTruckUnlocked))
        return NotEnoughKeysPopupController::instance->OpenPopup(truck);
    if (!AssetBundleDownloader::isReady(truck))
        return downloader->offer(truck, [this] { StartLoadingTruckSelection(); });
    AlwaysAliveScript::instance->ChanceCurrentTruckIndex(truck);  // the loading screen shows it
    Sceneloader::instance->FakeLoadingScreen(change(truck), {});
}

Routine LevelsAndTruckViewController::change(int truck) {
    co_await realSeconds(.3);  // until the loading screen covers the map
    StartLoadingLevelSelection(truck);
}

}  // namespace vantorel
