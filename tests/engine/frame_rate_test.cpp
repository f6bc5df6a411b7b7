/*
 * Begins one activity at a time and adds up how long the full frame rate lasts afterwards. Input
 * keeps it for five seconds, a short movement until it ends; long, endless or waiting ones do not
 * ask for it.
 */
#include "engine/scene/frame_rate.h"

#include "engine/motion/tween.h"
#include "support/interface_test.h"

using namespace engine;

namespace {

using FrameRate = InterfaceTest;

TEST_F(FrameRate, IsFullWhileThePlayerActsOrFollowsSomething) {
    Object& thing = world().scene().add("Thing");
    const struct {
        const char* what;
        std::function<void()> begin;
        double lasts;
    } cases[] = {
        {"a tap", [&] { tap({0, 0}); }, 5},
        {"a key", [] { state<Input>().key("back"); }, 5},
        {"a text", [] { state<Input>().type("a"); }, 5},
        {"a popup that opens", [&] { moveToX(thing, 1, .5f).delay(.1f); }, .6},
        {"a bird that crosses the map", [&] { moveToX(thing, 9, 8); }, 0},
        {"a button that pulses", [&] { scaleTo(thing, 1.1f, .5f).yoyo().endless(); }, 0},
        {"a routine that waits", [&] { Sequence(thing).wait(2).call([] {}); }, 0},
    };
    for (const auto& [what, begin, lasts] : cases) {
        // A minute lets the activity before this one run out.
        game.step(60);
        ASSERT_FALSE(isFullFrameRate()) << what;
        begin();
        double full = 0;
        for (int frame = 0; frame < 600; frame++) {
            game.step(1. / 60);
            if (isFullFrameRate()) full += 1. / 60;
        }
        EXPECT_NEAR(full, lasts, .2) << what;
        // The endless pulse would otherwise run on into later cases.
        killTweens(thing);
    }
}

}  // namespace
