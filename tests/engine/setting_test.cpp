/*
 * Checks how settings take values from NAME=VALUE texts and from scripts, how long these last, and
 * which input is refused. The fixture declares one setting for each of four value types before a
 * game exists; the tests then create a game and read the values back through the settings.
 */
#include "engine/scene/setting.h"

#include <gtest/gtest.h>

#include "engine/scene/game.h"
#include "engine/script/script.h"

using namespace engine;

namespace {

struct SettingTest : testing::Test {
    const Setting<bool> hints{"test.hints", true, "Shows hints."};
    const Setting<int> plates{"test.plates", 3, "The number of plates."};
    const Setting<float> patience{"test.patience", 2.5f, "Seconds that a customer waits."};
    const Setting<std::string> server{"test.server", "local", "The server's name."};
};

TEST_F(SettingTest, OverridesEndWithTheGameUnlessTheyArePassedOn) {
    std::vector<std::string> overrides;
    {
        Game game;
        // The first equals sign ends the name and the rest is the value, so test.server becomes
        // "a=b c" with its second sign and its space.
        applySettings({"test.hints=false", "test.patience=0.1", "test.server=a=b c"});
        plates.set(-4);
        // Has to be read before the block ends, since the overrides go with the game: plates is 3
        // again in the next one, not -4.
        overrides = overriddenSettings();
    }
    Game game;
    EXPECT_TRUE(hints.get());
    EXPECT_EQ(plates.get(), 3);

    applySettings(overrides);
    EXPECT_FALSE(hints.get());
    EXPECT_EQ(plates.get(), -4);
    EXPECT_EQ(patience.get(), .1f);
    EXPECT_EQ(server.get(), "a=b c");
    EXPECT_NE(describeSettings().find("test.plates=-4  (a whole number, default 3)"), std::string::npos);
}

TEST_F(SettingTest, RefusesUnknownNamesAndInvalidValues) {
    Game game;
    const std::pair<const char*, const char*> cases[] = {
        {"test.plate=1", "did you mean 'test.plates'?"},
        {"test.plates", "NAME=VALUE"},
        {"test.plates=1.5", "needs a whole number"},
        {"test.plates=99999999999", "needs a whole number"},
        {"test.hints=yes", "needs true or false"},
        {"test.patience=nan", "needs a number"},
        {"test.patience=", "needs a number"},
    };
    for (const auto& [assignment, message] : cases) {
        try {
            applySettings({assignment});
            ADD_FAILURE() << assignment << " was accepted";
        } catch (const SettingError& error) {
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
        }
    }
    // No refused row leaves a partial value behind, such as 1 from "1.5".
    EXPECT_TRUE(overriddenSettings().empty());
}

TEST_F(SettingTest, ANameDeclaredTwiceStopsTheGameFromStarting) {
    const Setting<int> again("test.plates", 1, "");
    // Declaring the second setting passes; the clash is reported when a game is constructed.
    EXPECT_THROW(Game(), std::logic_error);
}

TEST_F(SettingTest, LeadingScriptLinesApplyBeforeTheScriptRuns) {
    Game game;
    Script script("test",
                  "# comment\n\nsetting test.plates 7\nwait 0.1\nsetting test.hints false\n"
                  "expect setting:test.plates > 6\nexpect setting:test.hints = false");
    // Comments and blank lines are skipped, and the wait ends the leading part. So plates is 7 at
    // once, while hints changes only when the run gets past the wait.
    script.applyLeadingSettings(1);
    EXPECT_EQ(plates.get(), 7);
    EXPECT_TRUE(hints.get());
    EXPECT_EQ(script.run(1), Script::End::Done);
    EXPECT_EQ(Script("test", "setting test.plates many").run(1), Script::End::Failed);
}

}  // namespace
