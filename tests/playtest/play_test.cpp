/*
 * Plays small scripts from a folder and checks how playScript ends and what it leaves on the disk.
 */
#include "playtest/play.h"

#include <gtest/gtest.h>

#include "engine/platform/storage.h"
#include "support/temp_folder.h"

TEST(Play, AScriptThatIsGoneIsNoSuccess) {
    PlayArguments next;
    next.script = "script";
    next.folder = "no such folder";
    EXPECT_THROW(playScript(next), std::runtime_error);
}

TEST(Play, AFolderThatTheScriptDidNotMakeIsKept) {
    const TempFolder folder;
    const auto notes = folder.path / "notes";
    // Exists before the script runs, so the script's folder must not be cleared as its own.
    ASSERT_TRUE(engine::writeFile(notes, "notes"));
    ASSERT_TRUE(engine::writeFile(folder.path / "script", "wait 0.1"));
    PlayArguments play;
    play.script = "script";
    play.folder = folder.path;
    EXPECT_EQ(playScript(play), 0);
    EXPECT_TRUE(std::filesystem::exists(notes));
}
