/*
 * Runs short script texts and compares how each run ends, which line it stands at and what it
 * prints to stderr. Most tests first fill the scene or register extra values and conditions, then
 * hand a table of one-line scripts to a shared checker, which builds a new Script for each row.
 * Rows run in order in one game, so time that passes in one row shows in the next.
 */
#include "engine/script/script.h"

#include "engine/view/canvas.h"
#include "support/game_test.h"

using namespace engine;

namespace {

GameOptions withScriptAssets() {
    GameOptions options;
    options.assets = "tests/engine/script_assets";
    return options;
}

struct ScriptTest : GameTest {
    ScriptTest() : GameTest(withScriptAssets()) {}

    struct Case {
        const char* script;
        const char* error;  // a part of the message; empty when the script must pass
    };
    static void check(std::initializer_list<Case> cases) {
        for (const auto& [text, error] : cases) {
            testing::internal::CaptureStderr();
            const Script::End end = Script("test", text).run(1);
            const std::string printed = testing::internal::GetCapturedStderr();
            EXPECT_EQ(end, *error ? Script::End::Failed : Script::End::Done) << text << "\n" << printed;
            // An empty error is found in any output, at position 0, so for passing rows only the
            // check of the end counts.
            EXPECT_NE(printed.find(error), std::string::npos) << text << "\n" << printed;
        }
    }

    ScriptCommands& commands = state<ScriptCommands>();
};

TEST_F(ScriptTest, ReturnsHowItEndedAndWhere) {
    struct Ending {
        const char* text;
        Script::End end;
        int line;  // where the next run continues, or the one that failed
    };
    const Ending cases[] = {
        {"wait 0.1\n# done", Script::End::Done, 3},
        {"restart\nwait 1", Script::End::Restart, 2},
        {"wait 0.1\nkill", Script::End::Kill, 3},
        {"wait 0.1\nfly away\nwait 1", Script::End::Failed, 2},
        {"errors 1\nwait 0.1", Script::End::Failed, 2},
        {"errors 1\nrestart\nwait 1", Script::End::Failed, 2},  // the next run counts from zero
    };
    for (const auto& [text, end, line] : cases) {
        Script script("test", text);
        EXPECT_EQ(script.run(1), end) << text;
        EXPECT_EQ(script.line(), line) << text;
    }
}

TEST_F(ScriptTest, NoPassesOnlyForAKnownObjectThatIsAbsent) {
    Object& counter = world().scene().add("Counter");
    counter.add("Bell");
    counter.add("Lamp").setActive(false);
    // Two plates with equal parts make the bare ids Food and Steam ambiguous. Steam is hidden on
    // both, yet asking for its absence is still refused.
    for (const char* id : {"Left", "Right"}) {
        Object& plate = counter.add(id);
        plate.add("Food");
        plate.add("Steam").setActive(false);
    }
    destroy(counter.add("Crumb"));
    check({
        {"expect no Lamp", ""},
        {"until no Counter/Crumb", ""},      // destroyed
        {"expect no Yard/Gate", ""},         // in another scene
        {"expect no Yard/Sign/Arrow", ""},   // there, through a part and a template
        {"expect no Yard/Gate/Poster", ""},  // there, through an addition
        {"expect no sign/Arrow", ""},        // a template that is not built yet
        {"expect no Bell", "'Counter/Bell' is shown"},
        {"until no Bell 1", "timed out"},
        {"expect no Belll", "did you mean 'Bell'?"},
        {"until no Yarb/Gate", "did you mean 'Yard'?"},
        {"expect no Gate/Lamp", "unknown object"},  // both ids exist, but not in this order
        {"expect no Food", "ambiguous"},
        {"until no Steam", "ambiguous"},
        {"expect no Bell.name", "unknown object"},
        {"expect no Lamp Bell", "unexpected argument 'Bell'"},
    });
}

TEST_F(ScriptTest, NoAsksTheSourceOfAValue) {
    // Data() means that there is no such value, while Data(0) is a value like others. Hence Cake
    // passes "no" and Tea fails it, although its stock is zero.
    commands.addValue("stock:DISH", "", [](const std::string& dish) { return dish == "Tea" ? Data(0) : Data(); });
    check({
        {"expect no stock:Cake", ""},
        {"expect no stock:Tea", "stock:Tea is 0"},
        {"expect no stok:Tea", "did you mean 'stock'?"},
    });
}

TEST_F(ScriptTest, ModulesAddConditions) {
    // The first member tells whether the condition holds, the second is the text that a failing
    // expect prints.
    commands.addCondition("gone CANVAS", "", [](const std::string& path) -> ConditionResult {
        return {!scriptObjectIfPresent(path, ComponentType::find("Canvas")), "it is there"};
    });
    Object& hud = world().scene().add("Hud");
    hud.add<Canvas>();
    world().scene().add("Yard");  // has the id of a canvas in the files, but is none
    // The object outlasts this call: the first row still finds the canvas, and the second waits
    // for it to go. Swapping these rows would break the first.
    destroy(hud);
    check({
        {"expect gone Hud", "it is there"},
        {"until gone Hud 1", ""},
        {"expect gone Yard", ""},
        {"expect gone Gate", "'Gate' has no Canvas"},
    });
}

TEST_F(ScriptTest, RefusesDuplicateCommandsAndSurplusArguments) {
    // Only the argument's name differs from the existing "wait SECONDS", so the word wait alone
    // makes it a duplicate.
    EXPECT_THROW(commands.add("wait MINUTES", "", [](const Arguments&) {}), std::logic_error);
    check({{"wait 1 2", "usage: wait SECONDS"}, {"expct Bell", "did you mean 'expect'?"}});
}

}  // namespace
