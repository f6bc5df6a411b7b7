/*
 * Runs playtest commands that can't be carried out and expects each to throw an error with the
 * reason.
 */
#include "playtest/script_commands.h"

#include "engine/script/script.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

struct PlayingCommands : WholeGameTest {};

/// A script that doesn't play must not pass.
TEST_F(PlayingCommands, FailWhenThereIsNothingToPlay) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    addPlaytestCommands();
    const struct {
        const char *line, *error;
    } cases[] = {
        {"cook", "no level is running"},   {"win", "no level is running"}, {"follow", "no tutorial is running"},
        {"level 9999", "no level 9999-1"}, {"reach 822", "from 1 to 821"}, {"travel 821", "from 1 to 820"},
        {"travel 0", "from 1 to 820"},
    };
    for (const auto& [line, error] : cases) {
        try {
            state<ScriptCommands>().run(line);
            // Reached only when run() returns, so a command that quietly does nothing fails the
            // test.
            ADD_FAILURE() << line << " has passed";
        } catch (const ScriptError& refusal) {
            // Looks for the reason anywhere in the message, whose other words may change freely.
            EXPECT_NE(std::string(refusal.what()).find(error), std::string::npos) << line << ": " << refusal.what();
        }
    }
}

}  // namespace
