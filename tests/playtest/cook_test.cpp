// Lets the cook play a sample of levels. tools/cook plays all of them.
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/start.h"
#include "engine/scene/world.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/level_config.h"
#include "leveldata/start.h"
#include "leveldata/truck_menu.h"
#include "leveldata/trucks_level_maintain.h"
#include "playtest/shift.h"
#include "support/game_test.h"
#include "support/trucks.h"
#include "support/tutorial_test.h"

using namespace vantorel;

// Starts just the core and the level data, without a level scene, and adds the one script that is
// otherwise kept between scenes.
struct CookTest : GameTest {
    void SetUp() override {
        startCore();
        startLevelData();
        world().kept().add("PlayState").add<AlwaysAliveScript>();
    }
};

// Each level is worked twice with the same upgrades, once by a good cook and once with no skill
// given at all. The second shift has to be lost, or the level could be won by doing nothing.
TEST_F(CookTest, GoodCooksWinAndLazyOnesDoNot) {
    struct Case {
        int level, subLevel, upgrades;
    };
    // The first number is the reaction and the second the rate of slips, here none.
    const CookSkill good{.4f, 0};
    for (auto [level, subLevel, upgrades] : {Case{1, 1, 0},
                                             {3, 2, 0},
                                             {9, 3, 1},
                                             {11, 2, 0},
                                             {14, 1, 1},
                                             {29, 3, 2},
                                             {31, 2, 0},
                                             {45, 1, 1},
                                             {75, 2, 1},
                                             {139, 3, 2}}) {
        std::map<std::string, int> owned;
        int truck = state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(level);
        // Upgrades are owned per item, and the items depend on the truck, so its menu is read to
        // put all of them on the same upgrade.
        for (const ItemMaster& item : TruckMenu::Load(truck)->items) owned[item.ItemID] = upgrades;
        ShiftReport shift = workShift(level, subLevel, &good, owned);
        EXPECT_TRUE(shift.won) << level << "-" << subLevel << ": " << shift.achieved << " of " << shift.target;
        EXPECT_FALSE(workShift(level, subLevel, nullptr, owned).won) << level << "-" << subLevel;
    }
}

// The parameter is the number of the truck.
struct CookInEveryTruck : CookTest, testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Truck, CookInEveryTruck, trucksWithKitchens(), testing::PrintToStringParamName());

TEST_P(CookInEveryTruck, WinsTheFirstLevelWithoutUpgradesAndTheLastWithAll) {
    usePackSources();
    const CookSkill good{.4f, 0};
    const auto levels = state<TrucksLevelMaintain>().levels(GetParam());
    // The two ends of the truck: its first level with nothing upgraded, and its last with every
    // item at 2.
    for (auto [level, upgrades] : {std::pair{levels.first, 0}, {levels.last, 2}}) {
        // Stops here if the level has no second sub-level to load, so that a missing config isn't
        // mistaken for a lost shift.
        ASSERT_TRUE(LevelConfig::Load(level, 2)) << level;
        std::map<std::string, int> owned;
        for (const ItemMaster& item : TruckMenu::Load(GetParam())->items) owned[item.ItemID] = upgrades;
        const ShiftReport shift = workShift(level, 2, &good, owned);
        EXPECT_TRUE(shift.won) << level << "-2: " << shift.achieved << " of " << shift.target;
    }
}

// Slips make a shift a matter of luck, so each sub-level may be tried up to three times.
TEST_P(CookInEveryTruck, LetsASlowPlayerWithABoosterFinish) {
    usePackSources();
    const CookSkill slow{.reaction = 1.25f, .slips = .05f, .hasAutoServe = true};
    const int last = state<TrucksLevelMaintain>().levels(GetParam()).last;
    std::map<std::string, int> owned;
    for (const ItemMaster& item : TruckMenu::Load(GetParam())->items) owned[item.ItemID] = 2;
    for (int subLevel = 1; subLevel <= TruckData::SubLevels; subLevel++) {
        int tries = 0;
        // A win on the second try leaves tries at 2, while three defeats leave it at 4, which the
        // check below rejects.
        while (++tries <= 3 && !workShift(last, subLevel, &slow, owned).won) {
        }
        EXPECT_LE(tries, 3) << last << "-" << subLevel;
        // Looked at after the shift, so the sub-level that holds the key is still played before
        // the loop ends.
        if (LevelConfig::Load(last, subLevel)->Key) break;  // the others are not on the player's way
    }
}

TEST_F(CookTest, SlowCooksWinMostOfTheFirstLevels) {
    int shifts = 0, won = 0;
    std::string lost;
    for (auto [level, subLevel] : {std::pair{2, 2}, {4, 1}, {5, 2}, {6, 1}, {7, 2}, {8, 3}, {9, 1}, {10, 3}})
        for (float reaction : {1.f, 1.25f, 1.5f}) {
            const CookSkill slow{reaction, .05f};
            // The comparison becomes 0 or 1: level 4 is played without upgrades, level 5 with one
            // on each of the three items.
            const int upgrade = level > 4;  // the first ones that players are advised to buy
            const bool wins = workShift(level, subLevel, &slow,
                                        {{"DonutFryer", upgrade}, {"DonutPlate", upgrade}, {"Donut", upgrade}})
                                  .won;
            // A level is listed once for each reaction that lost it, so it can appear up to three
            // times.
            if (!wins) lost += " " + std::to_string(level) + "-" + std::to_string(subLevel);
            shifts++, won += wins;
        }
    // Eight levels with three reactions make 24 shifts, of which 18 must be won. Single defeats
    // are accepted, since these cooks slip.
    EXPECT_GE(won, shifts * 3 / 4) << "lost:" << lost;
}

using CookCommand = TutorialTest;

TEST_F(CookCommand, RemovesOnlyItsOwnCook) {
    play("tutorials off");
    play("level 2");
    // Scheduled before the cook begins, so that the level can change while he is still at work.
    // Cleaning up after him must then leave the new level's objects alone.
    afterReal(*AlwaysAliveScript::instance, 1, [] { play("level 3"); });
    play("cook 0.7 0 2");
    // These belong to the level and have to survive, while the cook's own object has to be gone.
    for (const char* part : {"Truck/Kitchen", "Customers", "Serving", "Hud/Board", "Pool/Customer"})
        EXPECT_TRUE(world().scene().find(part)) << part;
    EXPECT_EQ(world().scene().find("Cook"), nullptr);
}
