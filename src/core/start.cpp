#include "core/start.h"

#include "core/online/internet.h"
#include "core/script_commands.h"
#include "core/store/my_db.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"

namespace vantorel {

void startCore() {
    MyDB::InstallWhenFresh();
    state<Input>().multiTouch = false;  // two fingers could open two popups or buy two things at once
    addCoreCommands();
    state<ScriptCommands>().commands["network"] = [](const Arguments& arguments) {
        const std::string& wanted = arguments.at(1, "on or off");
        if (wanted != "on" && wanted != "off") throw ScriptError("the network is on or off, not '" + wanted + "'");
        state<InternetConnection>().setOnline(wanted == "on");
    };
}

}  // namespace vantorel
