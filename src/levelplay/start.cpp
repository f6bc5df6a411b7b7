/*
 * Answers other modules' questions about the running level through three services, and opens a
 * level on request. The adapters hold no state and look up the current level objects on each call,
 * so they can be provided before a level exists. playLevel records the choice in the session and
 * only then opens the gameplay scene.
 */
#include "levelplay/start.h"

#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "leveldata/level_config.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "levelplay/hud/pause_script.h"
#include "levelplay/script_commands.h"
#include "ui/guide/guided_level.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {
namespace {

struct LevelKitchen : KitchenScreen {
    bool isTruckCreated() const override {
        // Without a controller the answer is true, so nothing waits for a truck when no level is
        // running.
        return !GameController::instance || !GameController::instance->isTruckAwaited;
    }
};

struct RunningLevel : LevelPause {
    bool PauseGamePlay() override { return PauseScript::instance && PauseScript::instance->PauseGamePlay(); }
};

// Only isRunning copes with a missing level. The other two use their instances directly, so they
// need a level that is loaded.
struct LevelForGuide : GuidedLevel {
    bool isRunning() const override { return bool(GameController::instance); }
    bool isIntroOver() const override { return FoodHintCanvasScript::instance->isOver(); }
    void setInstantCooking(bool on) override { GameController::instance->InstaCookBooster = on; }
};

}  // namespace

void startLevelPlay() {
    provide<KitchenScreen>(std::make_unique<LevelKitchen>());
    provide<LevelPause>(std::make_unique<RunningLevel>());
    provide<GuidedLevel>(std::make_unique<LevelForGuide>());
    addLevelPlayCommands();
}

void playLevel(int level, int subLevel) {
    AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    const LevelConfig* definition = LevelConfig::Load(level, subLevel);
    // Truck number 0 marks an event's level. A level without a definition counts as an ordinary
    // one and does change the progress.
    const bool isOfEvent = definition && definition->TruckNo == 0;
    if (!isOfEvent) {
        const int truck = service<TruckTable>().truckOf(level);
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level);
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, truck);
        player.ChanceCurrentTruckIndex(truck);
    }
    player.SetCurrentLevelInfo({.ThiscurrentLevel = level, .SubLevel = subLevel, .IsBuildEvent = isOfEvent});
    state<Scenes>().open("gameplay");
}

}  // namespace vantorel
