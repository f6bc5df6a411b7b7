// Starts the real program as a user would, with a home folder of its own and without a screen.
#pragma once
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string>

#include "support/temp_folder.h"

struct Desktop : testing::Test {
    TempFolder home;
    std::string output;
    std::string bus = "disabled:";  // the address of the desktop's message bus
    std::string display = "SDL_VIDEODRIVER=dummy";
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vantorel";

    std::string command(const std::string& arguments) const {
        return "env -u DISPLAY -u WAYLAND_DISPLAY " + display + " SDL_AUDIODRIVER=dummy XDG_DATA_HOME='" +
               home.path.string() + "' XDG_CONFIG_HOME='" + (home.path / "config").string() +
               "' DBUS_SESSION_BUS_ADDRESS='" + bus + "' '" + program.string() + "' " + arguments;
    }
    /// Returns the exit status, and stores what the program printed in `output`.
    int run(const std::string& arguments) {
        std::FILE* pipe = popen(("timeout 30 " + command(arguments) + " 2>&1").c_str(), "r");
        output.clear();
        for (int letter; (letter = std::fgetc(pipe)) != EOF;) output += char(letter);
        return WEXITSTATUS(pclose(pipe));
    }
    /// Starts the game in the background, and waits until it has created its save.
    pid_t startGame(const std::string& streams = "") const {
        const std::filesystem::path keyFile = home.path / "vantorel/save.settings",
                                    log = home.path / "vantorel/save-wal";
        std::filesystem::remove(log);
        const std::string line = "exec " + command(streams);
        const pid_t child = fork();
        if (child == 0) _exit(execl("/bin/sh", "sh", "-c", line.c_str(), nullptr));
        for (int wait = 0; wait < 3000 && !(std::filesystem::exists(keyFile) && std::filesystem::exists(log)); wait++)
            usleep(10'000);
        return child;
    }
    static bool killWhileRunning(pid_t child) {
        int status = 0;
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
    }
};
