// Kills the game at random moments while it rewrites the save. The save must then be the whole old one or the new one.
#pragma once
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "core/store/cryptor.h"
#include "core/store/save_files.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "support/temp_folder.h"

/// Starts the game on a copy of the save and changes it. It calls `begin` right before the frame that writes.
using Rewrite = std::function<void(const std::filesystem::path& folder, const std::function<void()>& begin)>;

/// Opens the save as the next start would, and returns all its values.
inline std::vector<std::string> valuesInSave(const std::filesystem::path& folder) {
    using namespace vantorel;
    GameOptions options;
    options.data = folder;
    Game game(options);
    const Cryptor cryptor(state<SaveFiles>().settings().ENCRYPTION_KEY);
    EXPECT_EQ(state<SaveFiles>().problem(), SaveProblem::None);
    std::vector<std::string> values;
    SPrefs::plainPreferences().each([&](const std::string& name, const std::string& value) {
        values.push_back(Cryptor::isHash(name) ? cryptor.Decrypt(value).value_or("unreadable") : name + "=" + value);
    });
    std::ranges::sort(values);
    return values;
}

inline void expectOldOrNewSave(const std::filesystem::path& old, int kills, const Rewrite& rewrite) {
    using Clock = std::chrono::steady_clock;
    std::mt19937 random(3);
    std::vector<std::string> before, after;
    Clock::duration needed{};
    int unchanged = 0;
    for (int run = 0; run <= kills && !testing::Test::HasFailure(); run++) {
        const TempFolder temp;
        const auto folder = temp.path / "player";
        std::filesystem::copy(old, folder);
        int line[2];
        ASSERT_EQ(pipe(line), 0);
        const pid_t child = fork();
        if (child == 0) {
            const auto report = [&] {
                if (write(line[1], "", 1) != 1) _exit(1);
            };
            rewrite(folder, report);
            report();
            pause();
        }
        close(line[1]);
        char mark;
        const bool hasBegun = read(line[0], &mark, 1) == 1;
        const auto begun = Clock::now();
        if (run % 4 == 0) {  // is killed only after the frame; the first run also measures how long that takes
            EXPECT_EQ(read(line[0], &mark, 1), 1) << "the process ended early";
            if (run == 0) needed = Clock::now() - begun;
        } else if (run % 4 != 1) {  // every fourth run is killed at once
            const auto most = std::chrono::duration_cast<std::chrono::microseconds>(needed * 5 / 4).count();
            usleep(unsigned(std::uniform_int_distribution<int64_t>(0, most)(random)));
        }
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(line[0]);
        ASSERT_TRUE(hasBegun);

        const auto left = valuesInSave(folder);
        if (run == 0) {
            after = left;
            const TempFolder copy;
            std::filesystem::copy(old, copy.path / "player");
            before = valuesInSave(copy.path / "player");
            ASSERT_NE(before, after) << "nothing was written";
        }
        unchanged += left == before;
        EXPECT_TRUE(left == before || left == after) << "the save has " << left.size() << " values after kill " << run;
    }
    if (kills >= 10) {
        EXPECT_GT(unchanged, 0) << "no kill came before the write";
        EXPECT_LT(unchanged, kills) << "no kill came after the write";
    }
}
