/*
 * Checks that ThreadPool keeps callbacks for the game's next step, even when the work throws, and
 * that a long job doesn't block others.
 */
#include "engine/base/thread_pool.h"

#include <future>

#include "support/game_test.h"

using namespace engine;

namespace {

struct ThreadPoolTest : GameTest {
    ThreadPool& pool = state<ThreadPool>();
};

TEST_F(ThreadPoolTest, TheCallbackRunsInTheNextFrameEvenAfterAnError) {
    std::string calls;
    pool.run([] { throw std::runtime_error("no disk"); }, [&] { calls += "a"; });
    pool.run([] { throw 1; }, [&] { calls += "b"; });
    pool.finish();
    EXPECT_EQ(calls, "");
    game.step(0);
    EXPECT_EQ(calls.size(), 2u);
    expectedErrors = 2;
}

TEST_F(ThreadPoolTest, LongWorkHoldsUpNoOther) {
    if (std::thread::hardware_concurrency() < 3) GTEST_SKIP() << "there is one thread for all of it";
    std::promise<void> done;
    auto second = done.get_future();
    std::future_status status{};
    // Waits for the promise that the second job keeps. With both on one thread it would time out
    // after ten seconds.
    pool.run([&] { status = second.wait_for(std::chrono::seconds(10)); });
    pool.run([&] { done.set_value(); });
    pool.finish();
    EXPECT_EQ(status, std::future_status::ready);
}

}  // namespace
