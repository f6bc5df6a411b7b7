#include "engine/script/script.h"

#include "support/game_test.h"

using namespace engine;

namespace {

struct ScriptTest : GameTest {};

TEST_F(ScriptTest, TellsHowItEndedAndWhere) {
    struct Case {
        const char* text;
        Script::End end;
        int line;  // where the next run goes on, or the one that failed
    };
    const Case cases[] = {
        {"wait 0.1\n# done", Script::End::Done, 3},
        {"restart\nwait 1", Script::End::Restart, 2},
        {"wait 0.1\nkill", Script::End::Kill, 3},
        {"wait 0.1\nfly away\nwait 1", Script::End::Failed, 2},
        {"errors 1\nwait 0.1", Script::End::Failed, 2},
        {"errors 1\nrestart\nwait 1", Script::End::Failed, 2},  // the next run counts anew
    };
    for (const auto& [text, end, line] : cases) {
        Script script("test", text);
        EXPECT_EQ(script.run(1), end) << text;
        EXPECT_EQ(script.line(), line) << text;
    }
}

}  // namespace
