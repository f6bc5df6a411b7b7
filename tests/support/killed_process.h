// Kills a playing process at a random moment, for tests that then check its save.
#pragma once
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <functional>
#include <random>
#include <stdexcept>

#include "engine/scene/game.h"

/// The options of a game whose save is in this folder.
inline engine::GameOptions keptIn(const std::filesystem::path& folder) {
    engine::GameOptions options;
    options.data = folder;
    return options;
}

/// Calls `play` in a process of its own, which must call `frame` before each frame and end with _exit(0) when there is
/// nothing left to play. Returns whether the process was killed. The test fails if it ended with an error.
inline bool killWhilePlaying(std::mt19937& random,
                             const std::function<void(const std::function<void()>& frame)>& play) {
    constexpr int MostFrames = 40, MostMicroseconds = 500;
    int line[2];
    if (pipe(line) != 0) throw std::runtime_error("no pipe");
    const pid_t child = fork();
    if (child == 0) {
        play([&] {
            if (write(line[1], "", 1) != 1) _exit(1);
        });
        _exit(1);
    }
    close(line[1]);
    char begun;
    for (int frames = std::uniform_int_distribution(1, MostFrames)(random); frames > 0; frames--)
        if (read(line[0], &begun, 1) != 1) break;
    usleep(std::uniform_int_distribution(0, MostMicroseconds)(random));
    kill(child, SIGKILL);
    int status = 0;
    waitpid(child, &status, 0);
    close(line[0]);
    EXPECT_TRUE(WIFSIGNALED(status) || WEXITSTATUS(status) == 0) << "it reported an error";
    return WIFSIGNALED(status);
}
