/*
 * Charges for a level and hands the choice to the session. PlayLevel first makes the checks that
 * can refuse a start, then asks the scene loader, and takes the life and the boosters only after
 * the loader has accepted. It remembers those boosters so that giveBackLevelStart can return them.
 * For a tester's instant win, it loads the level scene in place of the gameplay scene and ends
 * with CompletedThisLevel.
 */
#include "progression/start/level_start.h"

#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/service.h"
#include "core/services/running_program.h"
#include "core/session/global_variable.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "progression/ending/level_won.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/progress_keys.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/confirmation_popups.h"

namespace vantorel {
namespace {

// Holds what the latest paid start took from the stock, until a refund empties it.
struct SpentBoosters {
    std::vector<RewardType> all;
};

bool isWonAtOnce(const LevelChoice& choice) {
    return CheckQNL_STORE::CheckIsTester() && state<GlobalVariable>().IsCompleteThisLevel && !choice.IsBuildEvent;
}

}  // namespace

bool PlayLevel(const LevelChoice& choice, const std::vector<RewardType>& boostersFromStock) {
    auto& player = *AlwaysAliveScript::instance;
    auto& loader = *Sceneloader::instance;
    if (loader.isSceneLoading) return false;
    if (service<RunningProgram>().isReplaced()) {
        ConfimationPopupController::instance->ShowConfimationPopUp(
            GetLocalizedString("New version!"),
            GetLocalizedString("The game was updated while you played. Restart it now?"),
            [] { service<RunningProgram>().restart(); });
        return false;
    }
    if (!player.HasLife()) return false;
    // Decided once, so that the target scene, the load call and the last step agree.
    const bool wins = isWonAtOnce(choice);
    loader.SetCurrentAndTargetScenes(loader.CurrentScene, wins ? Sceneloader::LevelScene : Sceneloader::GameplayScene);
    // A refused load returns before anything is taken, so no refund is needed.
    if (!(wins ? loader.LoadLevelScene() : loader.LoadGamePlay())) return false;
    state<HeartRefillTimer>().takeLife();

    for (RewardType booster : boostersFromStock) MyDB::SaveRewardData(booster, -1);
    // This replaces the earlier list, so a refund covers only the latest start.
    state<SpentBoosters>().all = boostersFromStock;

    // A build event leaves the current truck and the last played level as they were.
    if (!choice.IsBuildEvent)
        player.ChanceCurrentTruckIndex(
            state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(choice.ThiscurrentLevel));
    player.ResetCurrentLevelInfo();
    player.SetCurrentLevelInfo(choice);
    SPrefs::SetInt(ProgressKeys::FullScreenAdsCounter, SPrefs::GetInt(ProgressKeys::FullScreenAdsCounter) + 1);
    if (!choice.IsBuildEvent) SPrefs::SetInt(DBKeys::LastPlayedLevel, choice.ThiscurrentLevel);

    state<StaticGameVariables>().ForceOpenUpgrade = false;  // the player has already seen the upgrades
    if (UiPanelOpener::Instance) UiPanelOpener::Instance->ClearAllAutoSequence();
    // This comes after SetCurrentLevelInfo, because CompletedThisLevel reads the level from the
    // player object.
    if (wins) CompletedThisLevel();
    return true;
}

void CompletedThisLevel() {
    const AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    // No level has run, so the record gets a controller in its default state.
    const GameController unplayed;
    const WonLevel won{.truck = chosen.CurrentTruckIndex,
                       .level = chosen.ThiscurrentLevel,
                       .subLevel = chosen.SubLevel,
                       .hasKey = chosen.ThisContainsKey,
                       .coins = 0,
                       .diamonds = 0,
                       .isExtraShift = chosen.IsExtraShiftLevel,
                       .isBuildupEvent = false,
                       .isBonusLevel = false,
                       .play = unplayed};
    using enum LevelWonPlace;
    state<LevelWon>().run(Progress, SubLevel, won);
    state<LevelWon>().run(KeySlot, CloudSave, won);
}

void giveBackLevelStart() {
    state<HeartRefillTimer>().giveLifeBack();
    // The list is emptied as it is read, so a second call can't return the same boosters. The
    // signal comes last, when the stock is already restored.
    for (RewardType booster : std::exchange(state<SpentBoosters>().all, {})) MyDB::SaveRewardData(booster, 1);
    state<LevelStartRefunded>().raise();
}

}  // namespace vantorel
