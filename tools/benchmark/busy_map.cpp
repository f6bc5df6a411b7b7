/*
 * Plays a game up to the map at level 100 and only then opens the window and measures. Each step
 * waits for a fixed moment on the game's clock, so the order of the steps and their times belong
 * together.
 */
#include "busy_map.h"

#include "../../tests/support/temp_folder.h"
#include "app/app.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/scene/setting.h"
#include "engine/script/script.h"
#include "measure_frames.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

void timeBusyMap() {
    // Declared before the game and so destroyed after it.
    const TempFolder folder;
    GameOptions options = gameOptions();
    options.data = folder.path;
    Game game(options);
    startGame();
    while (game.clock.realTime < 3) playFrame();  // the services start
    applySettings({"ui.arrivalPopups=false"});
    state<ScriptCommands>().run("reach 100");
    state<Scenes>().open("LevelScene");
    while (game.clock.realTime < 6) playFrame();
    state<ScriptCommands>().run("release_events");
    while (game.clock.realTime < 8) playFrame();
    measureFrames();
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
}
