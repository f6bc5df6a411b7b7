// A level in windows of other shapes, and with a notch or a banner.
#include <map>
#include <tuple>

#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/dustbin.h"
#include "support/trucks.h"
#include "support/tutorial_test.h"

using namespace vantorel;

namespace {

// Each test opens something, changes the window and then measures where things end up. Lengths are
// compared as fractions of the window, so one expectation can hold for several sizes.
struct WindowShapes : TutorialTest {
    void openLevel() {
        play("tutorials off");
        play("level 138");
        // The tests look up kitchen objects straight afterwards, so the helper doesn't return
        // before the level has started. A fatal assertion in here ends only this helper, not the
        // test that called it.
        ASSERT_TRUE(within(5, [] { return GameController::instance->isGameStarted; }));
    }
    /// Returns the object's rectangle in fractions of the window.
    static Box inWindow(const std::string& path) {
        const Object& object = world().scene().need(path);
        auto fraction = [&](Vec2 corner) {
            // The inverse view turns a world position into window units counted from the centre.
            // Dividing by the size gives -.5 to .5, and the added half makes that 0 to 1, with y
            // growing upwards. In a window 2424 wide, a corner 1212 to the right of the centre
            // becomes 1.
            return viewTransform().inverse(object.world()(corner)) / state<View>().size + Vec2{.5f, .5f};
        };
        return {fraction(object.box().min), fraction(object.box().max)};
    }
};

TEST_F(WindowShapes, ATallWindowEnlargesTheKitchenAndItsCustomers) {
    openLevel();
    const Object& iron = world().scene().need("Truck/Kitchen/Waffles/Iron-1");
    ASSERT_TRUE(within(20, [] { return !CustomerFoodServeHandle::instance->ActiveCustomers.empty(); }));
    const Object& customer = CustomerFoodServeHandle::instance->ActiveCustomers.front()->object();
    // These are copies, taken before the first resize. The loop compares every size with them, and
    // the end of the test checks that both objects return to them.
    const Transform designed = iron.world(), atCounter = customer.world();
    // The width stays the same and only the height grows, from about 16:9 (1364) through 16:10
    // (1515) to 4:3 (1818).
    for (const Vec2 window : {Vec2{2424, 1364}, {2424, 1515}, {2424, 1818}}) {
        SCOPED_TRACE(window.y);
        resizeView(window);
        steps(.1);
        // A y of 1 is the upper edge of the window, so the roof must end exactly there and leave
        // no gap.
        EXPECT_NEAR(inWindow("Truck/Kitchen/Roof").max.y, 1, .001);
        EXPECT_GE(iron.world().scale().x, 1.19f * designed.scale().x);
        EXPECT_GE(customer.world().scale().x, 1.07f * atCounter.scale().x) << "those who stand there grow, too";
        EXPECT_LT(customer.worldPosition().y, atCounter.origin.y) << "the counter is lower";
        const Box worktop = inWindow("Truck/Kitchen/Worktop"), front = inWindow("Truck/Kitchen/Churros/Fryer-1");
        EXPECT_GT(front.min.y, worktop.min.y);
        EXPECT_GT(inWindow("Truck/Kitchen/Waffles/Iron-1").min.y, front.centre().y) << "each large dish has its row";
        EXPECT_NEAR(inWindow("Truck/Kitchen/Dustbin").min.y, front.min.y, .01) << "the dustbin ends the front row";
    }
    // Going back after three other sizes shows that resizing doesn't add up: position and scale
    // must be the designed ones again.
    resizeView(DesignedView);
    steps(.1);
    for (const auto& [object, before] : {std::pair{&iron, &designed}, {&customer, &atCounter}}) {
        EXPECT_NEAR((object->worldPosition() - before->origin).length(), 0, .001);
        EXPECT_NEAR(object->world().scale().x, before->scale().x, .001);
    }
    // The worktop is measured in the taller windows above, but in the designed view it has to be
    // switched off.
    EXPECT_FALSE(world().scene().need("Truck/Kitchen/Worktop").active());
}

/// Returns what can be tapped in the kitchen, with its rectangle in the world.
std::map<const Object*, Box> stations() {
    // The objects' addresses are the keys, so that the same station can be found again after a
    // resize. They hold only as long as this kitchen stays loaded.
    std::map<const Object*, Box> found;
    const auto add = [&](const Object& object, const Box& area) {
        const Transform place = object.world();
        found[&object] = {place(area.min), place(area.max)};
    };
    for (const InputButton* button : findAll<InputButton>()) add(button->object(), button->touchArea());
    // An object that is both a button and a dustbin ends up with its own box, since this loop runs
    // second and overwrites the entry.
    for (const auto* dustbin : findAll<ThrowInDustbin>()) add(dustbin->object(), dustbin->object().box());
    return found;
}

TEST_F(WindowShapes, EveryKitchenFillsATallWindowAndCoversNothing) {
    usePackSources();
    std::vector<std::string> kitchens{"ramadan"};
    for (const int truck : kitchenNumbers()) kitchens.push_back(std::to_string(truck));
    for (const std::string& kitchen : kitchens) {
        // The previous kitchen left the window at its tallest, and the designed rectangles must be
        // taken before any enlargement.
        resizeView(DesignedView);
        play("kitchen " + kitchen);
        steps(.2);
        const auto designed = stations();
        // Without stations the loops below would check nothing and the test would pass.
        ASSERT_GT(designed.size(), 5u) << kitchen;
        for (const Vec2 window : {Vec2{2424, 1250}, {2424, 1364}, {2424, 1515}, {2424, 1818}}) {
            resizeView(window);
            steps(.2);
            const Transform view = viewTransform();
            const Box inView{view(window * -.5f), view(window * .5f)};
            const auto grown = stations();
            for (const auto& [object, box] : grown) {
                SCOPED_TRACE(kitchen + ": " + object->path() + " at " + std::to_string(int(window.y)));
                // The lookup with at() throws if a station appears that wasn't there in the
                // designed view. The factor only allows for rounding.
                EXPECT_GE(box.size().x, designed.at(object).size().x * .999f);
                EXPECT_TRUE(inView.contains(box.min) && inView.contains(box.max));
                // A station counts as covered when its centre lies in another one's rectangle. Its
                // own rectangle is left out, as that contains the centre anyway, and so are pairs
                // that already overlapped like this in the designed view.
                for (const auto& [other, cover] : grown)
                    EXPECT_TRUE(other == object || !cover.contains(box.centre()) ||
                                designed.at(other).contains(designed.at(object).centre()))
                        << "is covered by " << other->path();
            }
        }
    }
}

TEST_F(WindowShapes, ANewTruckHasNoEmptyHalfOfItsWorktop) {
    usePackSources();
    play("tutorials off");
    const auto& trucks = state<TrucksLevelMaintain>();
    for (int truck = 2; truck <= trucks.TruckLength(); truck++)
        for (const int level : {1, 3}) {
            // Levels are numbered through all trucks. If a truck's start were 10, this would open
            // levels 11 and 13.
            play("level " + std::to_string(trucks.CurrentTruckStart(truck) + level));
            steps(.2);
            for (const Vec2 window : {Vec2{2424, 1364}, {2424, 1515}, {2424, 1818}}) {
                SCOPED_TRACE(std::to_string(truck) + "-" + std::to_string(level) + " at " +
                             std::to_string(int(window.y)));
                resizeView(window);
                steps(.2);
                const Vec2 middle = inWindow("Truck/Kitchen/Worktop").centre();
                // The box starts inside out, so the first station sets all four sides: one from .2
                // to .3 gives a minimum of .2 and a maximum of .3. If there were no buttons, it
                // would stay inside out and fail the checks below.
                Box used{{1, 1}, {0, 0}};
                for (const InputButton* button : world().scene().need("Truck/Kitchen").allInChildren<InputButton>()) {
                    const Object* station = &button->object();  // or all the plates on one board
                    if (station->parent()->id().starts_with("Board")) station = station->parent();
                    const Box box = inWindow(station->path());
                    used = {{std::min(used.min.x, box.min.x), std::min(used.min.y, box.min.y)},
                            {std::max(used.max.x, box.max.x), std::max(used.max.y, box.max.y)}};
                }
                // With the middle at .5, the stations must reach left of .35 and right of .6.
                EXPECT_TRUE(used.min.x < middle.x - .15f && used.max.x > middle.x + .1f);
                EXPECT_TRUE(used.min.y < middle.y - .1f && used.max.y > middle.y + .1f);
            }
        }
}

TEST_F(WindowShapes, APopupGrowsIntoATallWindow) {
    openLevel();
    play("tap Pause/Button");
    play("until open PausePanel");
    const Object& panel = world().scene().need("Popups/Shown/PausePanel");
    // The designed view must leave the scale at exactly 1. The tall window comes last because the
    // reopening below relies on it.
    for (const auto& [window, least, most] : {std::tuple{DesignedView, 1.f, 1.f}, {{2424, 1818}, 1.05f, 1.35f}}) {
        resizeView(window);
        steps(.1);
        EXPECT_GE(panel.scale.x, least);
        EXPECT_LE(panel.scale.x, most);
        EXPECT_LT(inWindow("Popups/Shown/PausePanel/Close").max.x, 1);
    }
    // The window isn't resized again before the panel reopens, so the panel must take its scale
    // from opening alone.
    play("tap PausePanel/Close");
    play("until closed PausePanel");
    play("tap Pause/Button");
    play("until open PausePanel");
    EXPECT_GE(panel.scale.x, 1.05f) << "it opens with its size";
}

TEST_F(WindowShapes, OnlyTheVeilReachesBehindANotchOrABanner) {
    openLevel();
    play("notch 0.1 0");
    // The free part of the window now begins a tenth above the lower edge, as it would over a
    // banner.
    state<View>().free.min.y = .1f;
    play("tap Pause/Button");
    play("until open PausePanel");
    // The HUD, the kitchen and the popups must all keep clear of the left tenth; .099 leaves room
    // for rounding.
    for (const char* path : {"Hud/Pause/Button", "Truck/Kitchen/Waffles/WaffleStorage", "Popups"})
        EXPECT_GT(inWindow(path).min.x, .099) << path;
    // The veil, in contrast, has to span the whole window from (0, 0) to (1, 1).
    const Box veil = inWindow("Popups/Shown/BlackBG0");
    EXPECT_NEAR(veil.min.length(), 0, .001);
    EXPECT_NEAR((veil.max - Vec2{1, 1}).length(), 0, .001);
}

}  // namespace
