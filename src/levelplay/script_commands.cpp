/*
 * Gives scripts a command that opens a level, and gives other commands access to the running one;
 * both report a problem as a ScriptError with a readable message.
 */
#include "levelplay/script_commands.h"

#include "core/service.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "leveldata/level_config.h"
#include "leveldata/truck_packs.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/start.h"

namespace vantorel {

namespace {

void openLevel(const Arguments& arguments) {
    // The sub-level is 1 if it is left out, so "level 7" opens 7-1.
    const int level = int(arguments.number(1, "a level")), subLevel = int(arguments.number(2, "a sub-level", 1));
    const LevelConfig* definition = LevelConfig::Load(level, subLevel);
    if (!definition) throw ScriptError("there is no level " + std::to_string(level) + "-" + std::to_string(subLevel));
    // A TruckNo of 0 skips this check. It comes before playLevel, so a missing pack stops the
    // script with a hint.
    if (definition->TruckNo && !service<TruckPacks>().IsAvailableInLocal(definition->TruckNo))
        throw ScriptError(
            "truck " + std::to_string(definition->TruckNo) +
            " isn't downloaded; put 'setting content.IsLoadBundleFromLocal true' at the top of the script");
    playLevel(level, subLevel);
}

}  // namespace

GameController& runningLevel() {
    const auto& level = GameController::instance;
    // A controller without a level, or with a completed one, counts as no running level.
    if (!level || !level->MyLevel || level->IsGameCompleted) throw ScriptError("no level is running");
    return *level;
}

void addLevelPlayCommands() {
    state<ScriptCommands>().add("level LEVEL [SUBLEVEL]", "Opens a level as if the player had just reached it.",
                                openLevel);
}

}  // namespace vantorel
