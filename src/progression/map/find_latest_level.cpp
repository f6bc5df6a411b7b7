/*
 * Sends a player who tapped a fully won level on to the next one to play. LevelButtonClick fills
 * and opens the popup, and FindExtraJobsClick closes it and leaves the move to the close action.
 * The target is worked out again at that point and not carried over from the opening.
 */
#include "progression/map/find_latest_level.h"

#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/key_storage_controller.h"
#include "progression/map/level_status.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"

namespace vantorel {

DEFINE_COMPONENT(FindLatestLevel)

void FindLatestLevel::LevelButtonClick() {
    const bool isExtraShift = nextLevelToPlay().state == LevelState::ExtraShift;
    extraShift->setActive(isExtraShift);
    keys->setActive(!isExtraShift);
    InfokeyTxt->text = KeyStorageController::keysTextOfLastTruck();
    TruckImage->picture =
        state<TrucksLevelMaintain>().GetTruckTabSprite(AlwaysAliveScript::instance->CurrentTruckIndex);
    OpenPanel();
}

void FindLatestLevel::FindExtraJobsClick() {
    // Has to be set before ClosePanel, so that it is in place when the popup closes.
    CloseAction = [] { GoToLatestExtraJobAvailable(true); };
    ClosePanel();
}

void FindLatestLevel::GoToLatestExtraJobAvailable(bool IsAutoOpenLevelPanel) {
    const LevelStatus next = nextLevelToPlay();
    const int truck = state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(next.level);
    // Without the pack the truck's map can't be shown, so the truck selection opens and no start
    // popup follows.
    if (!service<TruckPacks>().IsAvailableInLocal(truck))
        return LevelsAndTruckViewController::instance->StartLoadingTruckSelection();
    // The rounds replace the map's levels, so the map must load again even for the same truck.
    // Otherwise a scroll is enough.
    if (truck != LevelsInitializer::instance->currentTruck() || state<StaticGameVariables>().BonusLevelOn)
        LevelsAndTruckViewController::instance->StartLoadingLevelSelection(truck);
    else
        LevelsInitializer::instance->JumpToLevel(next.level, .5f);
    if (IsAutoOpenLevelPanel && next.playable()) openStartPanelOf(next);
}

}  // namespace vantorel
