/*
 * Checks that the screens leave room for a banner: while one is shown at the bottom, the lowest 9
 * percent of the window hold no button that can be tapped, and without one the layout goes back to
 * the edge. Positions are measured on the real objects as shares of the window's height. Scripts
 * wait before measuring, so that popups and layout have settled.
 */
#include "core/online/internet.h"
#include "core/store/db_keys.h"
#include "engine/scene/world.h"
#include "engine/ui/button.h"
#include "engine/view/camera.h"
#include "support/ads_test.h"

using namespace vantorel;

namespace {

struct Banner : Ads {
    void SetUp() override {
        hasBanner = true;
        start(4);
    }

    /// The lowest point of the object, as a share of the window's height.
    static float bottomOf(const Object& object) {
        // View coordinates have their origin in the middle of the window. Dividing by the height
        // gives -.5 at the lower edge, and adding .5 makes that 0, so a corner at -.41 of the
        // height gives .09.
        const Vec2 corner = viewTransform().inverse(object.world()(object.box().min));
        return corner.y / state<View>().size.y + .5f;
    }
    static float bottomOf(const char* path) { return bottomOf(world().scene().need(path)); }

    void expectBannerCoversNoButton(const std::string& placement) const {
        EXPECT_EQ(network.bannerPosition, AdPosition::Bottom);
        EXPECT_EQ(ads().BannerPlacement, placement);
        int checked = 0;
        for (Button* button : findAll<Button>()) {
            // Buttons that are not running or that a finger cannot reach, such as those behind a
            // popup, may lie under the banner.
            if (!button->running() || !aimAt(button->object()).problem.empty()) continue;
            EXPECT_GE(bottomOf(button->object()), .089f) << button->object().path();
            checked++;
        }
        // Without this the check would pass on a screen where no button could be reached.
        EXPECT_GT(checked, 0);
    }
};

TEST_F(Banner, TheScreensAndThePopupsOfALevelMakeRoomAndTheKitchenHasNoBanner) {
    ASSERT_TRUE(play("setting ui.arrivalPopups false\nreach 8\nset NewTruckPunjab Done"));
    expectBannerCoversNoButton("StaringFlow");
    ASSERT_TRUE(play("start\nwait 2"));
    expectBannerCoversNoButton("StaringFlow");
    EXPECT_NEAR(bottomOf("Map"), .09f, .001f);

    ASSERT_TRUE(play("tap Hud/Play/Face\ntap LevelStart/Panel/Play\nuntil Loader/Screen\nwait .5"));
    // The banner stays during the loading screen and is gone in the kitchen.
    EXPECT_TRUE(network.bannerPosition);
    ASSERT_TRUE(play("until no Loader/Screen\nwait 5"));
    EXPECT_FALSE(network.bannerPosition);

    ASSERT_TRUE(play("tap Hud/Pause\nuntil open PausePanel\nwait 1"));
    expectBannerCoversNoButton("PausePanel");
    // Only the popup is lifted. The kitchen's own display stays at the edge, so pausing does not
    // move it.
    EXPECT_NEAR(bottomOf("Hud"), 0, .001f);
    ASSERT_TRUE(play("tap PausePanel/Options/Dustbin\nwait 1"));
    expectBannerCoversNoButton("TouchMode");
    ASSERT_TRUE(play("key back\nwait 1"));
    expectBannerCoversNoButton("PausePanel");
    ASSERT_TRUE(play("tap PausePanel/Resume\nwait 1"));
    EXPECT_FALSE(network.bannerPosition);
    EXPECT_NEAR(bottomOf("Popups"), 0, .001f);

    ASSERT_TRUE(play("win\nuntil LevelComplete/Panel/Buttons/Next\nwait 1"));
    expectBannerCoversNoButton("LevelComplete");
    ASSERT_TRUE(play("tap LevelComplete/Panel/Buttons/Next\nuntil Hud/Play 15\nuntil no Loader/Screen"));
    EXPECT_TRUE(network.bannerPosition);
}

// The room is kept free from the start, before an ad has loaded and also after the first load
// fails. Otherwise the screen would jump under the player's finger when a banner arrives.
TEST_F(Ads, NothingMovesWhenTheFirstBannerAppearsOrFails) {
    hasBanner = true;
    network.outcomes = {AdOutcome::LoadFails};
    start(.1);
    for (int step = 0; step < 20; step++) {
        // Three seconds in, a new request succeeds, since only the first load is scripted to fail.
        if (step == 10) ads().ShowBannerAd(BannerAdPoss::Bottom, BannerSize::Standard, "Inbox");
        EXPECT_NEAR(state<View>().free.min.y, .09f, .001f) << step;
        steps(.3);
    }
    EXPECT_TRUE(network.bannerPosition);
}

TEST_F(Banner, ItsRoomIsGivenBackOfflineAndWithTheNoAdsPurchase) {
    const auto expectShown = [this](bool shown) {
        steps(.5);
        EXPECT_EQ(bool(network.bannerPosition), shown);
        EXPECT_NEAR(bottomOf("Popups"), shown ? .09f : 0, .001f);
    };
    for (const bool online : {false, true}) {
        state<InternetConnection>().setOnline(online);
        expectShown(online);
    }
    ads().ShowBannerAd(BannerAdPoss::Top, BannerSize::Standard, "Inbox");
    // The room changes sides at once, without a step: none at the bottom, and at the top 1 - .09 =
    // .91.
    EXPECT_EQ(state<View>().free.min.y, 0);
    EXPECT_NEAR(state<View>().free.max.y, .91f, .001f);

    ads().SetFirstBannerPosition(AdPosition::Bottom);
    expectShown(true);

    SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 1);
    // The purchase is written straight into the save, so the container has to be told to lay
    // itself out again.
    OpenPopupContainer::Refresh();
    expectShown(false);
}

}  // namespace
