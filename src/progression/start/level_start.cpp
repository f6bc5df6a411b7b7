#include "progression/start/level_start.h"

#include <utility>

#include "core/service.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/progress_keys.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

struct SpentBoosters {
    std::vector<RewardType> all;
};

}  // namespace

bool PlayLevel(const LevelChoice& choice, const std::vector<RewardType>& boostersFromStock) {
    auto& player = *AlwaysAliveScript::instance;
    auto& loader = *Sceneloader::instance;
    if (loader.isSceneLoading || !player.HasLife()) return false;
    loader.SetCurrentAndTargetScenes(loader.CurrentScene, Sceneloader::GameplayScene);
    if (!loader.LoadGamePlay()) return false;
    state<HeartRefillTimer>().TakeLife();

    for (RewardType booster : boostersFromStock) MyDB::SaveRewardData(booster, -1);
    state<SpentBoosters>().all = boostersFromStock;

    if (!choice.IsBuildEvent)
        player.ChanceCurrentTruckIndex(
            state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(choice.ThiscurrentLevel));
    player.ResetCurrentLevelInfo();
    player.SetCurrentLevelInfo(choice);
    MyDB::SETDATA(ProgressKeys::FullScreenAdsCounter, MyDB::GetIntData(ProgressKeys::FullScreenAdsCounter) + 1);
    if (!choice.IsBuildEvent) MyDB::SETDATA(DBKeys::LastPlayedLevel, choice.ThiscurrentLevel);

    state<StaticGameVariables>().ForceOpenUpgrade = false;  // the player has already seen the upgrades
    if (UiPanelOpener::Instance) UiPanelOpener::Instance->ClearAllAutoSequence();
    return true;
}

void GiveBackLevelStart() {
    state<HeartRefillTimer>().GiveLifeBack();
    for (RewardType booster : std::exchange(state<SpentBoosters>().all, {})) MyDB::SaveRewardData(booster, 1);
    state<LevelStartRefunded>().raise();
}

}  // namespace vantorel
