// The main screen's tab bar in the whole game, played by script.
#include "engagement/map_features.h"
#include "engine/script/script.h"
#include "playtest/script_commands.h"
#include "progression/map/level_screen_bottom_notification_setter.h"
#include "support/whole_game_test.h"
#include "ui/popups/get_popup.h"
#include "ui/prompts/rate_us_script.h"
#include "ui/widgets/tabs_handler.h"

using namespace vantorel;

struct TabBarTest : WholeGameTest {
    int badge = 0;

    // A failed ASSERT leaves only this function, so the test that called it goes on.
    static void play(const std::string& text) { ASSERT_EQ(Script("tabs", text).run(1), Script::End::Done); }
    static TabsHandler& bar() { return *TabsHandler::instance; }

    static void addTab(MapPage page, MainTab tab) { state<MainTabs>().add(page, std::move(tab)); }
    static PopOpenCloseAnim* openSample() { return openPopup<RateUsScript>().object().get<PopOpenCloseAnim>(); }

    /// Opens the map with only the tabs Lives and Map, or with all five.
    void openMap(bool allTabs = false) {
        skipFirstStart();
        ASSERT_TRUE(boot());
        state<MapFeatures>() = {};  // whose buttons and dots would come and go
        // Takes away the tabs that the game has registered, since adding a page twice throws. The
        // map's own tab needs no registration and stays.
        state<MainTabs>() = {};
        addTab(MapPage::Lives, {.open = openSample});
        if (allTabs) {
            // Reads the field at each call, so a test can change the number while the bar is
            // shown.
            addTab(MapPage::Shop, {.open = openSample, .badge = [this] { return badge; }});
            addTab(MapPage::Social, {.open = openSample, .unlockLevel = 10, .badge = [] { return 3; }});
            addTab(MapPage::Leaderboard, {.open = []() -> PopOpenCloseAnim* { return nullptr; }});
        }
        addPlaytestCommands();
        // Entering the map at level 2 opens LevelStart, which has to be closed before the tabs can
        // be tapped. The wait lets movements come to rest before positions are compared.
        play("reach 2\nstart\nuntil open LevelStart 15\nkey back\nuntil closed LevelStart\nwait 2");
    }
    /// Expects the elements at these numbers of steps from the middle of the bar.
    static void expectSpacing(std::initializer_list<std::pair<const char*, float>> row) {
        for (auto [id, steps] : row) EXPECT_NEAR(bar().object().need(id).position.x, steps * bar().StepWidth, .1) << id;
    }
};

TEST_F(TabBarTest, TabsCloseUpAroundUnregisteredOnes) {
    openMap();
    play("expect no Tabs/Shop\nexpect no Tabs/Social\nexpect no Tabs/Leaderboard\nexpect no Tabs/Separator-2");
    // The selected tab is two steps wide and the others one. Two tabs take 3 steps, from -1.5 to
    // 1.5: Lives has its middle at -1, the separator stands at -0.5 and Map has its middle at 0.5.
    expectSpacing({{"Lives", -1}, {"Separator-1", -.5f}, {"Map", .5f}, {"Highlight", .5f}});
    EXPECT_THROW(addTab(MapPage::Lives, {}), std::logic_error);
}

TEST_F(TabBarTest, ATabIsSelectedWhileItsPopupIsOpen) {
    openMap(true);
    int changes = 0;
    TabsHandler::onTabChanged().listen([&] { changes++; });
    Object &shop = bar().object().need("Shop"), &map = bar().object().need("Map");
    // A copy of the place of an unselected icon. The icon of the selected tab stands higher by
    // YMoveAmount.
    const Vec2 rest = shop.need("Icon").position;
    EXPECT_EQ(map.need("Icon").position.y, rest.y + bar().YMoveAmount);

    play("tap Tabs/Shop\nuntil open RateUs");
    EXPECT_EQ(bar().currentPage(), MapPage::Shop);
    EXPECT_EQ(map.need("Icon").position, rest);
    EXPECT_EQ(map.need("Icon").need<Image>().colour.a, 0);
    EXPECT_EQ(shop.need("Icon").need<Image>().colour.a, 1);
    EXPECT_EQ(shop.need("Label").need<Text>().colour, Colour::hex(0x4A2030));
    EXPECT_EQ(map.need("Label").need<Text>().colour, Colour::hex(0xFFFFFF));
    // Five tabs take 6 steps, from -3 to 3. Shop is now the wide one and reaches from -3 to -1, so
    // its middle is at -2 and the tabs after it follow at -0.5, 0.5, 1.5 and 2.5.
    expectSpacing({{"Shop", -2},
                   {"Separator-1", -1},
                   {"Lives", -.5f},
                   {"Separator-2", 0},
                   {"Map", .5f},
                   {"Separator-3", 1},
                   {"Social", 1.5f},
                   {"Separator-4", 2},
                   {"Leaderboard", 2.5f},
                   {"Highlight", -2}});

    play("key back\nuntil closed RateUs\nwait 1\ntap Tabs/Leaderboard\nwait 1");  // this tab opens nothing
    EXPECT_EQ(bar().currentPage(), MapPage::Map);
    // One change to Shop and one back to Map. The tap on Leaderboard returned no popup and
    // therefore counts for nothing.
    EXPECT_EQ(changes, 2);
    expectSpacing({{"Shop", -2.5f}, {"Lives", -1.5f}, {"Map", 0}, {"Social", 1.5f}, {"Leaderboard", 2.5f}});
}

TEST_F(TabBarTest, LocksAndBadgesFollowTheGame) {
    openMap(true);
    badge = 120;
    // 120 is shown as 99+. Social needs level 10 and the player is at 2, so it shows the lock
    // instead of its badge of 3, and a tap brings the toast but no popup.
    play(R"(until Shop/Icon/Badge/Amount.text = 99+ 1
            expect Shop/Icon/Badge
            expect Social/Icon/Lock
            expect no Social/Icon/Badge
            tap Tabs/Social
            until Toast/Bubble/Words.text = "Reach level 10 to unlock."
            expect closed RateUs)");
    EXPECT_EQ(bar().currentPage(), MapPage::Map);

    badge = 0;
    // Reaching level 10 exactly is enough to unlock. The lock then gives way to the badge, while a
    // count of 0 hides the one on Shop.
    play(R"(set LastHighestLevelUnlocked 10
            until no Social/Icon/Lock 1
            expect Social/Icon/Badge
            expect no Shop/Icon/Badge
            tap Tabs/Social
            until open RateUs)");
    EXPECT_EQ(bar().currentPage(), MapPage::Social);
}

TEST_F(TabBarTest, TheMapTabHasADotWhileAWatchedDotIsOn) {
    openMap();
    auto& setter = *LevelScreenBottomNotificationSetter::instance;
    Object &first = world().scene().add("First"), &second = world().scene().add("Second");
    play("expect no Map/Icon/Dot");
    setter.watch(first);
    setter.watch(second);
    // The second object is still active, so one of the two is enough for the dot.
    first.setActive(false);
    setter.CheckForNotification();
    play("expect Map/Icon/Dot");
    destroy(second);
    // Lets the destruction take effect before the check. A destroyed object must no longer count,
    // and the first is still inactive, so the dot goes out.
    steps(.1);
    setter.CheckForNotification();
    play("expect no Map/Icon/Dot");
}
