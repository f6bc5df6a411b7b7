// A level in windows of other shapes, and with a notch or a banner.
#include <tuple>

#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "levelplay/driver/game_controller.h"
#include "support/tutorial_test.h"

using namespace vantorel;

namespace {

struct WindowShapes : TutorialTest {
    void openLevel() {
        play("tutorials off");
        play("level 138");
        ASSERT_TRUE(within(5, [] { return GameController::instance->isGameStarted; }));
    }
    /// Returns the object's rectangle in fractions of the window.
    static Box inWindow(const std::string& path) {
        const Object& object = world().scene().need(path);
        auto fraction = [&](Vec2 corner) {
            return viewTransform().inverse(object.world()(corner)) / state<View>().size + Vec2{.5f, .5f};
        };
        return {fraction(object.box().min), fraction(object.box().max)};
    }
};

TEST_F(WindowShapes, ATallWindowGivesItsHeightToTheWorktop) {
    openLevel();
    const Object& iron = world().scene().need("Truck/Kitchen/Waffles/Iron-1");
    const Vec2 designed = iron.position;
    resizeView({2424, 1818});
    steps(.1);
    EXPECT_NEAR(inWindow("Truck/Kitchen/Roof").max.y, 1, .001);
    EXPECT_GT(inWindow("Hud/Board/Target").min.y, .94);
    const Box worktop = inWindow("Truck/Kitchen/Worktop"), front = inWindow("Truck/Kitchen/Waffles/Iron-1");
    EXPECT_LT(worktop.min.y, .12);
    EXPECT_GT(front.min.y, worktop.min.y);
    EXPECT_GT(inWindow("Truck/Kitchen/Churros/Fryer-1").min.y, front.max.y) << "the rows no longer overlap";
    EXPECT_NEAR(inWindow("Truck/Kitchen/Waffles/Fittings").min.y, front.min.y, .002) << "a row stays in line";

    resizeView(DesignedView);
    steps(.1);
    EXPECT_NEAR(iron.position.y, designed.y, .001);
    EXPECT_FALSE(world().scene().need("Truck/Kitchen/Worktop").active());
}

TEST_F(WindowShapes, APopupGrowsIntoATallWindow) {
    openLevel();
    play("tap Pause/Button");
    play("until open PausePanel");
    const Object& panel = world().scene().need("Popups/Shown/PausePanel");
    for (const auto& [window, least, most] : {std::tuple{DesignedView, 1.f, 1.f}, {{2424, 1818}, 1.05f, 1.35f}}) {
        resizeView(window);
        steps(.1);
        EXPECT_GE(panel.scale.x, least);
        EXPECT_LE(panel.scale.x, most);
        EXPECT_LT(inWindow("Popups/Shown/PausePanel/Close").max.x, 1);
    }
    play("tap PausePanel/Close");
    play("until closed PausePanel");
    play("tap Pause/Button");
    play("until open PausePanel");
    EXPECT_GE(panel.scale.x, 1.05f) << "it opens with its size";
}

TEST_F(WindowShapes, OnlyTheVeilReachesBehindANotchOrABanner) {
    openLevel();
    play("notch 0.1 0");
    state<View>().free.min.y = .1f;
    play("tap Pause/Button");
    play("until open PausePanel");
    for (const char* path : {"Hud/Pause/Button", "Truck/Kitchen/Waffles/WaffleStorage", "Popups"})
        EXPECT_GT(inWindow(path).min.x, .099) << path;
    const Box veil = inWindow("Popups/Shown/BlackBG0");
    EXPECT_NEAR(veil.min.length(), 0, .001);
    EXPECT_NEAR((veil.max - Vec2{1, 1}).length(), 0, .001);
}

}  // namespace
