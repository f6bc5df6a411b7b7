// Plays trial levels in a kitchen that belongs to no truck.
#include "core/session/always_alive_script.h"
#include "core/start.h"
#include "engine/scene/world.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/kitchen.h"
#include "leveldata/level_config.h"
#include "leveldata/start.h"
#include "playtest/shift.h"
#include "support/game_test.h"

using namespace vantorel;

struct EventKitchenTest : GameTest {};

TEST_F(EventKitchenTest, GoodCooksWinAndLazyOnesDoNot) {
    usePackSources();
    startCore();
    startLevelData();
    world().kept().add("PlayState").add<AlwaysAliveScript>();
    const CookSkill good{.4f, 0};
    // The dishes of each trial, one order apiece. The first one also names the trial when a check
    // fails.
    const std::vector<std::vector<std::string>> trials{
        {"0", "03", "01", "02"}, {"1", "11", "13", "12"}, {"2", "02", "12", "2"}};
    for (const std::vector<std::string>& dishes : trials) {
        LevelConfig level;
        level.TruckNo = 3, level.GlobleLevel = 40, level.SubLevel = 1;
        // The kitchen's name decides the menu here, although a truck number is set as well. The
        // menu is compared after the shift to make sure of that.
        level.kitchen = "ramadan";
        level.levelTarget = LevelTarget::DISHES;
        // The target equals the number of orders, so a trial of four dishes is won only if all
        // four are served.
        level.targetValue = level.constraintValue = int(dishes.size());
        level.nextCustomerTime = 8, level.customerWaitTime = 40;
        for (const std::string& dish : dishes) level.orders.push_back({{OrderItem(dish)}});
        // workShift receives nothing but the numbers of the level, so the config made here has to
        // be put in place beforehand.
        LevelConfig::Try(level);

        EXPECT_TRUE(workShift(40, 1, &good, {}).won) << dishes[0];
        EXPECT_EQ(state<Kitchen>().menu, TruckMenu::Load("ramadan"));
        // The same trial without a cook has to be lost.
        EXPECT_FALSE(workShift(40, 1, nullptr, {}).won) << dishes[0];
    }
}
