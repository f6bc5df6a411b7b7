/*
 * Checks that a routine ends with its host, whether it is a member coroutine of the host, a lambda
 * given to run or a callback given to after. A routine on lastingHost() outlives scenes and ends
 * with the game. Tests destroy the host between steps and then look at flags the routine would
 * have set.
 */
#include <memory>

#include "engine/scene/routine.h"
#include "support/game_test.h"

using namespace engine;

namespace {

using RoutineHostTest = GameTest;

struct Counter : Mortal {
    Routine count(int& ticks) const {
        for (;;) {
            co_await seconds(1);
            ticks++;
        }
    }
    Routine destroySelf(std::unique_ptr<Counter>& self, Answer<bool> answer, bool& continued) {
        co_await nextFrame();
        // Destroys the host of this very routine. The answer awaited next is already there, so
        // without a check at that await the code would run on.
        self.reset();
        co_await answer;
        continued = true;
    }
};

TEST_F(RoutineHostTest, RoutinesEndWithAPlainHost) {
    auto host = std::make_unique<Counter>();
    int ticks = 0, late = 0;
    Routine member = host->count(ticks);
    Routine lambda = run(*host, [&]() -> Routine {
        co_await seconds(2);
        late++;
    });
    after(*host, 2, [&] { late++; });
    bool waiterContinued = false;
    // Waits from another host, so it survives and must be woken when member is cut off.
    run(lastingHost(), [&]() -> Routine {
        co_await member;
        waiterContinued = true;
    });
    steps(1.5);
    host.reset();
    EXPECT_FALSE(member.running());
    EXPECT_FALSE(lambda.running());
    steps(2);
    // One tick fell due within the 1.5 seconds before the host went.
    EXPECT_EQ(ticks, 1);
    EXPECT_EQ(late, 0);
    EXPECT_TRUE(waiterContinued);
}

TEST_F(RoutineHostTest, ARoutineThatDestroysItsHostDoesNotPassAWaitThatIsOver) {
    auto host = std::make_unique<Counter>();
    bool continued = false;
    Routine routine = host->destroySelf(host, Answer(true), continued);
    steps(.1);
    EXPECT_FALSE(routine.running());
    EXPECT_FALSE(continued);
}

TEST_F(RoutineHostTest, ALastingFlowOutlivesTheSceneAndTheRoutineThatAwaitsIt) {
    Answer<bool> watched;
    bool paid = false, shown = false;
    auto pay = [&]() -> Routine { paid = co_await watched; };
    run(world().scene().add("Panel"), [&]() -> Routine {
        co_await run(lastingHost(), pay);
        shown = true;
    });
    // Ends the panel's routine while pay, hosted elsewhere, keeps waiting.
    world().replaceScene("Next");
    watched.give(true);
    steps(.1);
    EXPECT_TRUE(paid);
    EXPECT_FALSE(shown);
}

TEST(LastingHostTest, ItsRoutinesEndBeforeTheRestOfTheGame) {
    struct Service {
        bool started = false;
    };
    struct UsesService {
        bool& found;
        ~UsesService() { found = state<Service>().started; }
    };
    bool found = false;
    {
        Game game;
        run(lastingHost(), [&]() -> Routine {
            const UsesService local{found};
            co_await seconds(1);
        });
        // Created after the routine began, yet it must still exist when the end of the game
        // destroys the routine's local, whose destructor reads it.
        state<Service>().started = true;
    }
    EXPECT_TRUE(found);
}

}  // namespace
