#include "playtest/script_commands.h"

#include <cstdio>

#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "playtest/cook.h"
#include "playtest/ledger.h"
#include "playtest/player_bot.h"
#include "playtest/shift.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

void addPlaytestCommands() {
    state<ScriptCommands>().commands["popup"] = [](const Arguments& arguments) {
        const std::string& name = arguments.at(1, "the class of a popup");
        const ComponentType* type = ComponentType::find(name);
        if (!type) throw ScriptError("there is no component '" + name + "'");
        getPopup(*type).object().need<PopOpenCloseAnim>().OpenPanel();
    };
    state<ScriptCommands>().commands["cook"] = [](const Arguments& arguments) {
        Cook& cook = world().scene().add("Cook").add<Cook>();
        cook.reaction = float(arguments.number(1, "the seconds from tap to tap", .5));
        cook.slips = float(arguments.number(2, "the part of taps that go wrong", 0));
        workUntilTheEnd(arguments.number(3, "the seconds to work at most", 600));
        destroy(cook.object());
    };
    state<ScriptCommands>().commands["travel"] = [](const Arguments& arguments) {
        travelTo(int(arguments.number(1, "a level")), float(arguments.number(2, "the seconds from tap to tap", .5)),
                 float(arguments.number(3, "the part of taps that go wrong", .02)),
                 arguments.number(4, "the seconds to play at most", 1e9));
    };
    state<ScriptCommands>().values["ledger"] = [](const std::string& what) {
        const auto& totals = state<Ledger>().totals();
        const auto found = totals.find(what);
        return found == totals.end() ? 0 : found->second.coins + found->second.diamonds;
    };
    state<ScriptCommands>().commands["ledger"] = [](const Arguments&) {
        const Ledger& ledger = state<Ledger>();
        for (const auto& [what, money] : ledger.totals())
            std::printf("%8d coins %5d diamonds  %s\n", money.coins, money.diamonds, what.c_str());
        const Money purse = Money::inPurse();
        std::printf("%8d coins %5d diamonds  in the purse\n", purse.coins, purse.diamonds);
    };
}

}  // namespace vantorel
