/*
 * Checks that an asset name can't lead out of the folder its loader looks in, first in isAssetName
 * alone and then through loaders that take such names.
 */
#include "engine/platform/asset_path.h"

#include "engine/assets/media.h"
#include "engine/assets/resource.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "support/game_test.h"

using namespace engine;

namespace {

TEST(AssetNames, OnlyPlainRelativePathsPass) {
    // Dots are allowed inside a part of the path or at its end; what is refused is a part that is
    // just one or two dots.
    for (const char* name : {"icon_coin", "ui/popup", "data/a.b.json", "wait..."})
        EXPECT_TRUE(isAssetName(name)) << name;
    for (const char* name : {"", "..", "../a", "a/../../b", "a/..", "./a", "/etc/a", "data//etc/a", "..\\a", "C:a"})
        EXPECT_FALSE(isAssetName(name)) << name;
    // The explicit length keeps the zero byte in the name. Without it the view would end after the
    // first letter.
    EXPECT_FALSE(isAssetName(std::string_view("a\0b", 3)));
}

using AssetLoaders = GameTest;

// Each name leads to a file that exists.
TEST_F(AssetLoaders, RefuseNamesThatLeaveTheirFolder) {
    EXPECT_TRUE(pictures().has("icon_coin"));
    // The picture exists, as the line before shows, so it is the path that is refused. has()
    // answers false where the loaders below throw.
    EXPECT_FALSE(pictures().has("../art/icon_coin"));
    EXPECT_THROW(create("../templates/ui/veil", world().scene()), DataError);
    EXPECT_THROW(state<Scenes>().open("../scenes/cafe"), DataError);
    EXPECT_THROW(resource<std::vector<std::string>>("../data/tester_folders"), DataError);
    EXPECT_THROW(readXmlRecord(game.options.assets, "animations/../animations/blink.xml"), DataError);
}

}  // namespace
