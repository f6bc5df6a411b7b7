// Validates the game's asset files.
#include <filesystem>
#include <regex>

#include "engine/assets/media.h"
#include "engine/loading/scenes.h"
#include "engine/platform/storage.h"
#include "leveldata/content/pack_cache.h"
#include "support/game_test.h"

TEST_F(GameTest, ScenesAndTemplatesAreSound) {
    ASSERT_TRUE(std::filesystem::exists(game.options.assets / "art")) << "the tests run in the project's folder";
    vantorel::usePackSources();
    for (const std::string& error : engine::state<engine::Scenes>().check()) ADD_FAILURE() << error;
}

/// Finds names such as "icon_hud#clok", which a player would see as a missing picture.
TEST_F(GameTest, PicturesInDataTablesExist) {
    // A name must stand between quotes or spaces. The one behind it is only looked at, so it can
    // also begin the next match: in "a#b c#d" the space ends the first name and starts the second.
    // Group 1 is the name without the leading character.
    const std::regex picture(R"re([" ]([a-z]\w*#[a-z][\w+]*(\|[\w,>]+)?)(?=[" ]))re");
    int found = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(game.options.assets / "data")) {
        std::string text;
        if (file.path().extension() != ".xml" || !engine::readFile(file, text)) continue;
        for (std::sregex_iterator name(text.begin(), text.end(), picture), end; name != end; ++name, found++)
            EXPECT_TRUE(engine::pictures().has((*name)[1])) << file.path() << ": " << (*name)[1];
    }
    // Without this, a pattern or a folder that yields no names would pass.
    EXPECT_GT(found, 100);
}
