#include "levelplay/script_commands.h"

#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "levelplay/start.h"

namespace vantorel {

void addLevelPlayCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("level LEVEL [SUBLEVEL]", "Opens a level as if the player had just reached it.",
                 [](const Arguments& arguments) {
                     playLevel(int(arguments.number(1, "a level")), int(arguments.number(2, "a sub-level", 1)));
                 });
}

}  // namespace vantorel
