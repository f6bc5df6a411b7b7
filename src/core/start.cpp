#include "core/start.h"

#include "core/online/internet.h"
#include "core/store/my_db.h"
#include "core/store/script_words.h"
#include "engine/game.h"
#include "engine/input.h"
#include "engine/play/script.h"

namespace vantorel {

void startCore() {
    MyDB::InstallWhenFresh();
    state<Input>().multiTouch = false;  // two fingers could open two panels or buy two things at once
    addStoreWords();
    state<Vocabulary>().commands["network"] = [](const Words& words) {
        const std::string& wanted = words.at(1, "on or off");
        if (wanted != "on" && wanted != "off") throw ScriptError("the network is on or off, not '" + wanted + "'");
        state<InternetConnection>().setOnline(wanted == "on");
    };
}

}  // namespace vantorel
