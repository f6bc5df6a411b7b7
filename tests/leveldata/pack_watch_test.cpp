// Ends the process in several ways while it uses a pack, and looks whether the next start leaves the pack out.
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "leveldata/packs_fixture.h"
#include "support/wait_for_output.h"

namespace vantorel {
namespace {

// Installs the pack of truck 6 before each test, so that a missing pack later on means that a
// start has left it out.
struct PackWatchTest : PacksTest {
    PackWatchTest() {
        state<PackCache>().download("truck6");
        steps(1);
        EXPECT_TRUE(hasPack());
    }
    static bool hasPack() { return state<PackCache>().has("truck6"); }

    /// Starts the game in another process, and kills it as soon as `use` says so or has returned.
    void playUntilKilled(const std::function<void(const std::function<void()>& killMe)>& use) {
        // Checks the errors of the running game before it is destroyed. After an earlier call
        // there is none, and TearDown would dereference an empty optional.
        if (game) TearDown();
        game.reset();  // a fork must not copy its threads
        int line[2];
        ASSERT_EQ(pipe(line), 0);
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            restart();
            use([&] { EXPECT_EQ(write(line[1], "", 1), 1); });
            // SIGKILL can't be handled, so no destructor runs and the child never returns into the
            // test runner.
            raise(SIGKILL);
        }
        // The child now holds the only writing end, so its death closes the pipe and ends the wait
        // even if killMe was never called.
        close(line[1]);
        waitForOutput(line[0]);
        close(line[0]);
        kill(child, SIGKILL);
        // Collects the child, so that the next start on the same save begins after its end.
        waitpid(child, nullptr, 0);
    }
};

TEST_F(PackWatchTest, APackThatHangsOrCrashesTheGameIsLeftOut) {
    const std::pair<const char*, std::function<void(const std::function<void()>&)>> failures[] = {
        {"hang",
         [](const auto& killMe) {
             TruckMenu::Load(6);
             // Spins without stepping the game, which makes it hang. The parent is told only after
             // six seconds.
             for (const auto start = std::chrono::steady_clock::now();
                  std::chrono::steady_clock::now() - start < std::chrono::seconds(6);) {
             }
             killMe();
             pause();
         }},
        {"crash",
         [](const auto&) {
             TruckMenu::Load(6);
             raise(SIGSEGV);
         }},
    };
    for (const auto& [name, failure] : failures) {
        playUntilKilled(failure);
        restart();
        EXPECT_FALSE(hasPack()) << name;
        EXPECT_EQ(AssetBundleDownloader::missingTrucks(), (std::vector{6, 7})) << "it is offered again";
        // Installs the pack again for the next kind of failure.
        state<PackCache>().download("truck6");
        steps(1);
    }
}

TEST_F(PackWatchTest, APackIsLeftOutAfterAnExceptionEndedTheGame) {
    // The game below uses the same save, so the old one has to be gone first.
    TearDown();
    game.reset();
    // Unlike a kill, the exception runs the destructor of Game on its way out, and even so the
    // pack has to be left out.
    EXPECT_THROW(
        {
            const Game failing(wholeGameOptions(save.path));
            startCore();
            startLevelData();
            TruckMenu::Load(6);
            throw std::runtime_error("the game can't run");
        },
        std::runtime_error);
    restart();
    EXPECT_FALSE(hasPack());
}

TEST_F(PackWatchTest, AGoodPackSurvivesKillsThatHaveOtherReasons) {
    // The child is killed right after it has loaded the menu, without a hang or crash.
    const auto killTimes = [&](int times) {
        for (int i = 0; i < times; i++) playUntilKilled([](const auto&) { TruckMenu::Load(6); });
        restart();
    };
    killTimes(2);
    EXPECT_TRUE(hasPack());
    killTimes(3);
    EXPECT_FALSE(hasPack()) << "three in a row are no accident";
}

}  // namespace
}  // namespace vantorel
