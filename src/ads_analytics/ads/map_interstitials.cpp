/*
 * Turns the moment when a popup leaves the main screen into an offer to show an interstitial.
 * ShowAds first drops the offer if the scene is changing or the player is busy, then passes the
 * current level to AdsService, where OnLevelWin makes the final decision.
 */
#include "ads_analytics/ads/map_interstitials.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/services/ads_service.h"
#include "core/session/always_alive_script.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/all_truck_tab_initializer.h"
#include "progression/map/new_truck_gift_spawner.h"
#include "progression/upgrades/upgrade_controller.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {
namespace {

bool isTruckListScrolling() {
    const auto* trucks = builtPopup<AllTruckTabInitializer>();
    // The list counts only while its popup is on, since a built popup can also be closed.
    return trucks && trucks->isPopupOn && trucks->list->object().need<ScrollView>().moving();
}

bool isPlayerBusy() {
    return (NewTruckGiftSpawner::instance && NewTruckGiftSpawner::instance->isCelebrating()) ||
           (UpgradeController::instance && UpgradeController::instance->IsUpgradePanelOpen()) ||
           isTruckListScrolling() || IsNewTruckUnlocked();
}

void ShowAds() {
    const bool isLeavingMap = Sceneloader::instance && Sceneloader::instance->isSceneLoading;
    if (!AlwaysAliveScript::instance || isLeavingMap || isPlayerBusy()) return;
    // The true lets the offer through whichever scene is loaded.
    service<AdsService>().OnLevelWin(AlwaysAliveScript::instance->GetCurrentLevel().level, true);
}

}  // namespace

void showInterstitialsBetweenPopups() { state<PopupEvents>().mainScreenPopupLeft.listen(ShowAds); }

bool IsNewTruckUnlocked() {
    const int level = highestLevelUnlocked();
    // For a truck with levels 5 to 9 this is true at 5 and 9, but not at 7.
    return std::ranges::any_of(state<TrucksLevelMaintain>().TruckLimits(), [level](const TruckLimit& truck) {
        return level == truck.StartLevel || level == truck.EndLevel;
    });
}

}  // namespace vantorel
