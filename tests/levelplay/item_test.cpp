// Tests which values kitchen items read from their definitions.
#include "levelplay/stations/item.h"

#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/scene/world.h"
#include "leveldata/kitchen.h"
#include "levelplay/driver/level_events.h"
#include "support/game_test.h"

using namespace vantorel;

struct KitchenItems : GameTest {
    // The kitchen's state points to this menu and does not own it, so the menu has to live as long
    // as the fixture.
    TruckMenu menu;
    Object& kitchen = world().scene().add("Kitchen");

    void SetUp() override {
        ItemMaster fryer;
        fryer.ItemID = "Fryer";
        fryer.CookTime = {5, 4, 3};
        fryer.numberOfServing = {1, 2};
        fryer.MinimumLevelRequiredForUpgrade = 4;
        menu.items = {fryer};
        // Upgrade levels count from 0, so level 2 means the third entry of a list.
        state<Kitchen>() = {&menu, {{"Fryer", 2}}};
        kitchen.add<AlwaysAliveScript>();
    }
    // Objects are made inactive so that a test can fill in the fields first. Switching them on
    // lets their scripts start with the finished values.
    Object& add(const char* id) {
        Object& made = kitchen.add(id);
        made.setActive(false);
        return made;
    }
};

TEST_F(KitchenItems, HaveTheValuesOfTheirUpgradeLevelAndLookLikeIt) {
    Object& fryer = add("Fryer");
    auto& item = fryer.add<Item>();
    item.FoodID = "Fryer";
    item.BurnTime = 8;
    auto& look = fryer.add<UpgradeItemSprite>();
    look.item = &item;
    for (const char* id : {"Red", "Blue", "Gold"}) look.TotalUpgradeSptite.push_back(&fryer.add(id));
    fryer.setActive(true);
    // Entry 2 of {5, 4, 3} is 3. The list of servings has only two entries, so its last one, 2, is
    // used instead of reading past the end.
    EXPECT_EQ(item.CookTime, 3);
    EXPECT_EQ(item.TotalServing, 2);  // the list is shorter
    EXPECT_EQ(item.BurnTime, 8);      // the record says nothing
    EXPECT_FALSE(fryer.need("Blue").active());
    EXPECT_TRUE(fryer.need("Gold").active());

    Object& strange = add("Strange");
    strange.add<Item>().FoodID = "Juicer";
    strange.setActive(true);
    // An item without a record in the menu gets the status -1 and does not stop the game.
    EXPECT_EQ(strange.need<Item>().currentStatus, -1);
}

TEST_F(KitchenItems, AppearWithTheirLevelAndAreCelebratedOnce) {
    Ref<Object> radio;
    auto appear = [&](const char* id, int level, int subLevel) -> Object& {
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = level, .SubLevel = subLevel});
        Object& tray = add(id);
        tray.name = "Tray";
        auto& unlocker = tray.add<UnlockerScript>();
        unlocker.FoodID = "Fryer";
        unlocker.FirstTimeUnlockParticle = &tray.add("Sparkle");
        tray.need("Sparkle").setActive(false);
        // The outer variable always points to the latest radio, which is shown in the tray's place
        // while the tray is still locked.
        unlocker.StandIn = radio = &add("Radio");
        tray.setActive(true);
        game.step(.1);
        return tray;
    };
    state<Kitchen>().upgradeLevels["Fryer"] = 0;
    EXPECT_FALSE(appear("Early", 3, 1).active());
    EXPECT_TRUE(radio->active());
    // The upgrade requires level 4, yet the tray is already there from sub level 2 of level 3. In
    // sub level 1 it was still hidden.
    Object& first = appear("First", 3, 2);
    EXPECT_TRUE(first.active());
    EXPECT_FALSE(radio->active());
    EXPECT_FALSE(first.need("Sparkle").active());
    // The sparkle waits for the start of the level. Shown at once, it would play behind the intro.
    levelEvents().raise({.kind = LevelEvent::Started});
    EXPECT_TRUE(first.need("Sparkle").active());

    Object& again = appear("Again", 4, 1);
    // The celebration is remembered beyond the object: this is a new tray with its own sparkle,
    // but the same food.
    levelEvents().raise({.kind = LevelEvent::Started});
    EXPECT_TRUE(again.active());
    EXPECT_FALSE(again.need("Sparkle").active());

    // Bought when it was unlocked earlier: it stays, but levels that were won without it look as they did.
    state<Kitchen>().upgradeLevels["Fryer"] = 1;
    MyDB::SETDATA(DBKeys::LastHighestLevelUnlocked, 3);
    EXPECT_TRUE(appear("Bought", 3, 1).active());
    EXPECT_FALSE(appear("Replayed", 2, 1).active());
}
