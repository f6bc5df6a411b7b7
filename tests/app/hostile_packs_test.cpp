/*
 * Puts content packs with broken or misleading files into the data folder of a whole game and
 * checks that it copes. The packs are written before boot(), so that the start already meets them.
 * One test only needs the title to appear, the other plays a script up to a level whose kitchen
 * can't be built.
 */
#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "engine/platform/storage.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

struct HostilePacks : WholeGameTest {
    void install(const std::string& file, const std::string& content) const {
        ASSERT_TRUE(writeFile(game.options.data / "packs/installed" / file, content));
    }
};

}  // namespace

TEST_F(HostilePacks, DoNotKeepTheTitleFromAppearing) {
    const std::string to = "<additions><add to='MainScene'>", end = "</add></additions>";
    std::string deep;
    // None of the 100,000 nested elements is closed. A parser that calls itself for each level
    // could run out of stack here.
    for (int i = 0; i < 100'000; i++) deep += "<a>";
    install("truck6/scenes/additions/a.xml", to + "<object id='x'><NewThing/></object>" + end);
    install("truck7/scenes/additions/b.xml", "<additions><add");
    install("truck8/scenes/MainScene.xml", "<scene/>");
    install("truck9/data/shop/products/free.json", R"({"products": [{"id": "free"}]})");
    install("truck10/data/menus/truck_10.xml", deep);
    install("truck11/data/menus/truck_11.xml", "<menu><item ItemID='A' cost='many'/></menu>");
    skipFirstStart();
    // Unlocks the trucks up to 11, so that the packs for trucks 6 to 11 belong to trucks the
    // player owns.
    MyDB::SETDATA(DBKeys::LastTruckUnlocked, 11);

    EXPECT_TRUE(boot());
    expectedErrors = game.errors();  // the log says what is wrong with the menus
}

TEST_F(HostilePacks, AKitchenThatCantBeBuiltIsOfferedAgain) {
    install("truck6/data/menus/truck_6.xml",
            "<menu><item ItemID='Donut'/><dish ItemCode='0' items='Donut'/>"
            "<dish ItemCode='1' items='Donut'/></menu>");
    // Well-formed, but it has no kitchen in it, so the failure comes only when the level is built.
    install("truck6/templates/kitchens/truck_6.xml", "<object><DeleteUserDataPop/></object>");
    skipFirstStart();
    ASSERT_TRUE(boot());
    addPlaytestCommands();
    // The pack counts as installed until level 141 is tried and as missing afterwards, while the
    // stored progress has to stay at 141.
    const std::string level = R"(
        errors any
        reach 141
        start
        expect pack:truck6 = true
        level 141
        until open Trucks 60
        expect pack:truck6 = false
        expect stored:LastHighestLevelUnlocked = 141)";
    EXPECT_EQ(Script("kitchen", level).run(1), Script::End::Done);
    expectedErrors = game.errors();
}
