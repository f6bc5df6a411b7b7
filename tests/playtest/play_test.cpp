#include "playtest/play.h"

#include <gtest/gtest.h>

TEST(Play, AScriptThatIsGoneIsNoSuccess) {
    PlayArguments next;
    next.script = "script";
    next.folder = "no such folder";
    EXPECT_THROW(playScript(next), std::runtime_error);
}
