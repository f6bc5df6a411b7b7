/*
 * Opens the build-up event's street with its areas marked as done and measures its frames in a
 * window. The save is prepared before the game starts and the event's state after the services
 * have run for three seconds. A routine then loads the map, enters the street and hands over to
 * measureFrames, which quits the game and thereby ends runInWindow.
 */
#include "market_street.h"

#include "../../tests/support/temp_folder.h"
#include "app/app.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/script/script.h"
#include "events/solo/build_up/buildup_event_controller.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "leveldata/content/pack_cache.h"
#include "measure_frames.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

void timeMarketStreet() {
    // Declared before the game, so that the folder with the save is removed after the game is
    // destroyed.
    const TempFolder folder;
    GameOptions options = gameOptions();
    options.data = folder.path;
    Game game(options);
    IsLoadBundleFromLocal.set(true);
    MyDB::installWhenFresh();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 205);
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 6);
    startGame();
    while (game.clock.realTime < 3) playFrame();  // the services start
    BuildupEventStaticVariables::SetEventStatus(ActiveStatus::Yes);
    // Areas are numbered from 1, and the last one is included.
    for (int area = 1; area <= BuildupEventStreet::TotalAreas(); area++) BuildupEventStreet::SaveStatus(area, 1);
    run(lastingHost(), []() -> Routine {
        co_await until([] { return state<Scenes>().load("LevelScene"); });
        // The controller's instance appears during the load, and the click below dereferences it.
        co_await until([] { return bool(BuildupEventController::Instance); });
        Sceneloader::instance->showScreen(false);
        BuildupEventController::Instance->OnUIButton_Clicked();
        // The event can be on while the loading screen still covers the street, so both conditions
        // are needed before measuring.
        co_await until([] { return state<StaticGameVariables>().BuildEventOn && !Sceneloader::isScreenShown(); });
        co_await realSeconds(1);
        measureFrames();
    });
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
}
