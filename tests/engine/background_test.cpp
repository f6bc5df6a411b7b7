/*
 * Checks that work handed to Background reports back on a later frame, even when it fails, and
 * that long work doesn't keep other work waiting.
 */
#include "engine/background.h"

#include <future>

#include "support/game_test.h"

using namespace engine;

namespace {

struct BackgroundTest : GameTest {
    Background& background = state<Background>();
};

TEST_F(BackgroundTest, WhatFollowsComesWithTheNextFrameAlsoAfterAFault) {
    std::string heard;
    background.run([] { throw std::runtime_error("no disk"); }, [&] { heard += "a"; });
    // An exception of any type must be caught, not just std::exception.
    background.run([] { throw 1; }, [&] { heard += "b"; });
    background.finish();
    // finish() waits for the work, but what follows it waits for the next step. Only the length is
    // compared then, so the order of the two doesn't matter.
    EXPECT_EQ(heard, "");
    game.step(0);
    EXPECT_EQ(heard.size(), 2u);
    expectedErrors = 2;
}

TEST_F(BackgroundTest, LongWorkHoldsUpNoOther) {
    if (std::thread::hardware_concurrency() < 3) GTEST_SKIP() << "there is one thread for all of it";
    std::promise<void> done;
    auto second = done.get_future();
    std::future_status status{};
    // The first work waits for the second. If they ran one after the other, the wait would end in
    // a timeout after 10 seconds.
    background.run([&] { status = second.wait_for(std::chrono::seconds(10)); });
    background.run([&] { done.set_value(); });
    background.finish();
    EXPECT_EQ(status, std::future_status::ready);
}

}  // namespace
