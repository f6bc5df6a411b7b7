// The real program, started as a user would start it.
#include <gtest/gtest.h>

#include "core/platform.h"
#include "engine/loop/window.h"
#include "engine/platform/storage.h"
#include "support/desktop.h"

using namespace engine;
namespace fs = std::filesystem;

TEST_F(Desktop, HelpVersionAndMistakesDontStartTheGame) {
    EXPECT_EQ(run("--help"), 0);
    EXPECT_NE(output.find("--size WIDTHxHEIGHT"), std::string::npos) << output;
    EXPECT_EQ(run("--version"), 0);
    EXPECT_EQ(output, "Vantorel " + vantorel::Platform().appVersion + "\n");
    // The height is missing after the x, which counts as a usage mistake and ends with 2, unlike
    // the 1 of a missing display.
    EXPECT_EQ(run("--size 800x"), 2);
    // None of the three runs may have left a file or folder in the home folder.
    EXPECT_TRUE(fs::is_empty(home.path));
}

TEST_F(Desktop, WithoutADisplayItEndsWithAMessage) {
    // The first case only takes the driver setting away, the second also names an X display on
    // which no server is expected to answer.
    for (const char* wrong : {"-u SDL_VIDEODRIVER", "-u SDL_VIDEODRIVER DISPLAY=:999"}) {
        display = wrong;
        EXPECT_EQ(run(""), 1) << wrong;
        EXPECT_NE(output.find("no display"), std::string::npos) << output;
    }
}

TEST_F(Desktop, RunsWithoutStandardStreams) {
    // The shell closes descriptors 0, 1 and 2. If they stayed free, the next files to be opened
    // would get these numbers and receive whatever is printed, so each must lead to /dev/null.
    const pid_t game = startGame("<&- >&- 2>&-");
    for (const char* stream : {"0", "1", "2"})
        EXPECT_EQ(fs::read_symlink("/proc/" + std::to_string(game) + "/fd/" + stream), "/dev/null");
    // By default this signal ends a process, so the game has to handle or ignore it to be still
    // running after the pause.
    kill(game, SIGPIPE);  // as a write does after the reader of the log has ended
    usleep(100'000);
    EXPECT_TRUE(killWhileRunning(game));
}

TEST_F(Desktop, ASecondStartLeavesTheGameToTheFirst) {
    const pid_t first = startGame();
    EXPECT_EQ(run(""), 0) << output;
    EXPECT_EQ(output.find("already running"), std::string::npos) << output;
    // A stopped process keeps its lock but answers nobody. The next start can't hand over to it as
    // the one above did, so it must end with 1 and a message.
    kill(first, SIGSTOP);
    EXPECT_EQ(run(""), 1);
    EXPECT_NE(output.find("already running"), std::string::npos) << output;
    EXPECT_TRUE(killWhileRunning(first));
    EXPECT_TRUE(killWhileRunning(startGame())) << "the killed game left its lock behind";
}

TEST_F(Desktop, AGameThatIsStillEndingDelaysTheNextStart) {
    const pid_t first = startGame();
    kill(first, SIGSTOP);
    // With exec no shell stays in between, so the signal and the waitpid calls below reach timeout
    // itself. It kills a start that hangs after 20 seconds.
    const std::string line = "exec timeout --signal=KILL 20 " + command("");
    const pid_t second = fork();
    if (second == 0) _exit(execl("/bin/sh", "sh", "-c", line.c_str(), nullptr));
    usleep(500'000);
    // With WNOHANG, 0 means that the child is still running. Before the kill this shows that it
    // waits, and 4 seconds after it that it went on as the game.
    EXPECT_EQ(waitpid(second, nullptr, WNOHANG), 0) << "it didn't wait";
    EXPECT_TRUE(killWhileRunning(first));
    usleep(4'000'000);
    EXPECT_EQ(waitpid(second, nullptr, WNOHANG), 0) << "it gave up";
    kill(second, SIGTERM);
    waitpid(second, nullptr, 0);
}

TEST_F(Desktop, ACrashIsReportedByTheNextStart) {
    const pid_t first = startGame();
    int status = 0;
    kill(first, SIGSEGV);
    waitpid(first, &status, 0);
    // The process must still die of the signal and not exit with a code, even though it records
    // the crash.
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGSEGV);
    const pid_t second = startGame();
    const fs::path log = home.path / "vantorel/crashes.log";
    std::error_code missing;
    // is_empty() sets the error code while the log doesn't exist, so the loop goes on until the
    // file is there and has content, for at most 1000 × 10 ms = 10 seconds.
    for (int wait = 0; wait < 1000 && (fs::is_empty(log, missing) || missing); wait++) usleep(10'000);
    EXPECT_TRUE(killWhileRunning(second));
    std::string text;
    EXPECT_TRUE(readFile(log, text));
    EXPECT_NE(text.find("Crash : signal 11\n"), std::string::npos) << text;
    EXPECT_NE(text.find("vantorel(+0x"), std::string::npos) << text;
}

TEST_F(Desktop, StartsWhenAnOldCommandCanNotBeDeleted) {
    // A folder with content stands where a command would be, and a plain remove fails for it.
    fs::create_directories(home.path / "vantorel/command/blocked");
    EXPECT_TRUE(killWhileRunning(startGame()));
}

TEST_F(Desktop, TheFirstWindowSuitsTheScreen) {
    // The sizes fit 85 % of the width at a ratio of about 606 to 270: 1920 × 0.85 = 1632, and 1632
    // × 270 / 606 is about 727. On the wide screen the height decides: 1440 × 0.85 = 1224, which
    // gives a width of 2747.
    const std::pair<WindowSize, WindowSize> cases[] = {{{1920, 1080}, {1632, 727}},
                                                       {{5120, 1440}, {2747, 1224}},  // limited by the height
                                                       {{1080, 1920}, {918, 409}},
                                                       {{0, 0}, MinimumWindowSize}};
    for (const auto& [desktop, window] : cases) EXPECT_EQ(initialWindowSize(desktop), window) << desktop.width;
}
