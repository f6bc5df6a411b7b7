// The real program, started as a user would start it.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>

#include "core/platform.h"
#include "engine/loop/window.h"
#include "support/temp_folder.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

struct Desktop : testing::Test {
    TempFolder home;
    std::string output;

    std::string command(const std::string& arguments) const {
        const fs::path program = fs::read_symlink("/proc/self/exe").parent_path() / "vantorel";
        return "env -u DISPLAY -u WAYLAND_DISPLAY SDL_VIDEODRIVER=dummy SDL_AUDIODRIVER=dummy XDG_DATA_HOME='" +
               home.path.string() + "' '" + program.string() + "' " + arguments;
    }
    /// Returns the exit status, and stores what the program printed in `output`.
    int run(const std::string& arguments) {
        std::FILE* pipe = popen(("timeout 30 " + command(arguments) + " 2>&1").c_str(), "r");
        output.clear();
        for (int letter; (letter = std::fgetc(pipe)) != EOF;) output += char(letter);
        return WEXITSTATUS(pclose(pipe));
    }
    /// Starts the game in the background, and waits until it has created its save.
    pid_t startGame() const {
        const fs::path keyFile = home.path / "vantorel/save.settings", log = home.path / "vantorel/save-wal";
        fs::remove(log);
        const std::string line = "exec " + command("");
        const pid_t child = fork();
        if (child == 0) _exit(execl("/bin/sh", "sh", "-c", line.c_str(), nullptr));
        for (int wait = 0; wait < 3000 && !(fs::exists(keyFile) && fs::exists(log)); wait++) usleep(10'000);
        return child;
    }
    static bool killWhileRunning(pid_t child) {
        int status = 0;
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
    }
};

}  // namespace

TEST_F(Desktop, HelpVersionAndMistakesDontStartTheGame) {
    EXPECT_EQ(run("--help"), 0);
    EXPECT_NE(output.find("--size WIDTHxHEIGHT"), std::string::npos) << output;
    EXPECT_EQ(run("--version"), 0);
    EXPECT_EQ(output, "Vantorel " + vantorel::Platform().appVersion + "\n");
    EXPECT_EQ(run("--size 800x"), 2);
    EXPECT_TRUE(fs::is_empty(home.path));
}

TEST_F(Desktop, ASecondStartIsRefusedUntilTheFirstHasEnded) {
    const pid_t first = startGame();
    EXPECT_EQ(run(""), 1);
    EXPECT_NE(output.find("already running"), std::string::npos) << output;
    EXPECT_TRUE(killWhileRunning(first));
    EXPECT_TRUE(killWhileRunning(startGame())) << "the killed game left its lock behind";
}

TEST_F(Desktop, TheFirstWindowSuitsTheScreen) {
    const std::pair<WindowSize, WindowSize> cases[] = {{{1920, 1080}, {1632, 727}},
                                                       {{5120, 1440}, {2747, 1224}},  // limited by the height
                                                       {{1080, 1920}, {918, 409}},
                                                       {{0, 0}, MinimumWindowSize}};
    for (const auto& [desktop, window] : cases) EXPECT_EQ(initialWindowSize(desktop), window) << desktop.width;
}
