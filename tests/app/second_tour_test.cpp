/*
 * Makes the same round through levels, map, popups and the cafe twice in one running game.
 * Whatever a visit leaves behind shows up as a higher count after the second round, while things
 * that are loaded once and kept are already in the first.
 */
#include "leveldata/content/pack_cache.h"
#include "support/tour.h"
#include "support/whole_game_test.h"

using namespace vantorel;

TEST_F(WholeGameTest, ASecondTourLeavesNoMoreBehindThanTheFirst) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    usePackSources();
    state<ScriptCommands>().run("reach 60");
    Tour tour(Screen::Kind::Offscreen, 606, 270);
    const auto visit = [&tour] {
        tour.visitLevel(3);
        tour.visitMap();
        tour.visitPopups({"Achievements", "DailyTasks", "LivesPanel", "Playmates", "Settings", "Shop"});
        tour.visitLevel(45);
        tour.visitMap();
        state<Scenes>().open("cafe");  // where no clouds pass and no buttons appear later
        tour.play(2);
        return tour.count();
    };
    // The two calls run from left to right, so first really is the earlier round.
    const Tour::Count first = visit(), second = visit();
    EXPECT_LE(second.objects, first.objects);
    EXPECT_LE(second.components, first.components);
    EXPECT_LE(second.routines, first.routines);
    EXPECT_LE(second.pictureBytes, first.pictureBytes);
}
