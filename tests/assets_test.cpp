// Validates the game's asset files.
#include "engine/loading/scenes.h"
#include "leveldata/content/pack_cache.h"
#include "support/game_test.h"

TEST_F(GameTest, ScenesAndTemplatesAreSound) {
    ASSERT_TRUE(std::filesystem::exists(game.options.assets / "art")) << "the tests run in the project's folder";
    vantorel::usePackSources();
    for (const std::string& error : engine::state<engine::Scenes>().check()) ADD_FAILURE() << error;
}
