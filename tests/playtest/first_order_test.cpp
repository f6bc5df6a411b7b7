// How long a player waits for something to do.
#include <array>

#include "core/session/always_alive_script.h"
#include "engine/scene/game.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "progression/start/level_start.h"
#include "support/trucks.h"
#include "support/tutorial_test.h"

using namespace vantorel;

namespace {

struct FirstOrder : TutorialTest {
    // Polled while the scene may still be loading, so both instances are checked before the
    // customers are read.
    static bool isOrderOpen() {
        const auto& serving = CustomerFoodServeHandle::instance;
        return GameController::instance && serving && !serving->ActiveCustomers.empty();
    }
};

TEST_F(FirstOrder, ComesWithinFiveSecondsOfPlay) {
    // Added to the measured time, because the customer counts from his arrival: one who arrives
    // after 4.7 seconds makes 5.05 and is too late.
    constexpr double Bubble = .35;  // it opens after the arrival
    usePackSources();
    play("tutorials off");
    play("setting ui.arrivalPopups false");
    // A truck's welcome would hold up the level and be counted as waiting.
    for (const char* welcome : {"Punjab", "Mumbai", "Gujarat", "SouthIndia"})
        play("set NewTruck" + std::string(welcome) + " Done");
    for (const int truck : kitchenNumbers())
        for (const int nth : std::array{2, 9}) {
            // Two levels for each truck, one near its start and one further on: a truck start of
            // 30 gives 32 and 39.
            const int level = state<TrucksLevelMaintain>().CurrentTruckStart(truck) + nth;
            play("reach " + std::to_string(level));
            // Set anew for each level, so that it doesn't matter what the level before has left.
            play("set LifeStorage 5");
            play("scene LevelScene");
            play("wait 1");
            // Read right before the level is requested, so loading counts as waiting too.
            const double tapped = game.clock.realTime;
            ASSERT_TRUE(PlayLevel({.ThiscurrentLevel = level, .SubLevel = 1}, {}));
            // More generous than the limit below, so that a slow level fails with its time and
            // number.
            ASSERT_TRUE(within(20, isOrderOpen));
            EXPECT_LE(game.clock.realTime - tapped + Bubble, 5) << "level " << level;
        }
}

TEST_F(FirstOrder, FollowsTheFirstLessonAtOnce) {
    play("level 1");
    play("until tutorial: = FirstDonut/Order");
    play("follow 0.5");
    ASSERT_TRUE(within(1, [] { return GameController::instance->isGameStarted; }));
    EXPECT_TRUE(within(.3, [] { return bool(GameplayHintIndicator::instance->target); })) << "the hand waits";
    // The hand already points at its target when the window changes shape, so this shows whether
    // it follows.
    resizeView({2424, 1364});
    steps(.1);
    const auto& hint = *GameplayHintIndicator::instance;
    // The target's centre is turned into world coordinates, in which the hand's position is given
    // too.
    const Vec2 dough = hint.target->world()(hint.target->box().centre());
    EXPECT_LT((hint.hintHandObject->worldPosition() - dough).length(), .01f) << "the hand stays behind";
    EXPECT_TRUE(within(5, isOrderOpen));
}

}  // namespace
