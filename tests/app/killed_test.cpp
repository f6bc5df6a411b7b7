// Kills the process at random moments and checks the save afterwards.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "app/app.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "playtest/ledger.h"
#include "playtest/player_bot.h"
#include "support/kill_count.h"
#include "support/wait_for_output.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

constexpr int FirstLevelOfTruck3 = 31;

/// Plays until it is killed. In each frame it writes the number of coins to a pipe and then earns one more.
[[noreturn]] void play(const std::filesystem::path& folder, int output) {
    Game game(wholeGameOptions(folder));
    startGame();
    for (int coins = 0; game.errors() == 0; game.step(1. / 60)) {
        coins = SPrefs::GetInt(DBKeys::GameTotalCoins);
        if (write(output, &coins, sizeof coins) != sizeof coins) break;
        MyDB::SaveRewardData(RewardType::Coin, 1);
    }
    _exit(1);
}

/// Resumes a journey where it was killed. With `writes` it is killed at that write of a balance, in the middle of a
/// step.
[[noreturn]] void travel(const GameOptions& options, int writes) {
    Game game(options);
    state<Ledger>();
    MyDB::OnGameBalanceChanceEvent().listen([&writes](bool, int, const std::string&) {
        if (--writes == 0) raise(SIGKILL);
    });
    startGame();
    travelTo(FirstLevelOfTruck3, .75f, .04f);
    _exit(game.errors());
}

}  // namespace

TEST(Killed, NoFinishedFrameIsLost) {
    const auto folder = std::filesystem::temp_directory_path() / ("killed-" + std::to_string(getpid()));
    std::mt19937 random(5);
    int coins = 800, runsThatPlayed = 0;  // what a new player owns
    for (int run = 0; run < 50; run++) {
        int line[2];
        ASSERT_EQ(pipe(line), 0);
        pid_t child = fork();
        if (child == 0) play(folder, line[1]);
        close(line[1]);
        if (run % 2) waitForOutput(line[0]);
        usleep(std::uniform_int_distribution(1'000, 200'000)(random));
        kill(child, SIGKILL);
        int status = 0, reported = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "it reported an error in run " << run;
        for (runsThatPlayed++; read(line[0], &reported, sizeof reported) == sizeof reported; coins = reported)
            ASSERT_GE(reported, coins) << "coins are missing in run " << run;
        if (reported == 0) runsThatPlayed--;
        close(line[0]);
    }
    EXPECT_GT(runsThatPlayed, 10);
    for (const auto& file : std::filesystem::directory_iterator(folder))
        EXPECT_EQ(file.path().string().find("broken"), std::string::npos) << file.path();
    std::filesystem::remove_all(folder);
}

/// For a whole journey, run KILLS=200 ./test Killed.Journey.
TEST(Killed, JourneyGoesOnWhereItWasCut) {
    const TempFolder folder;
    GameOptions options = wholeGameOptions(folder.path);
    std::mt19937 random(11);
    for (int kills = killCount(12); kills > 0 && !HasFailure(); options.seed++) {
        const int writes = kills % 2 ? std::uniform_int_distribution(1, 40)(random) : 0;
        const pid_t child = fork();
        if (child == 0) travel(options, writes);
        if (!writes) {
            usleep(std::uniform_int_distribution(1'000, 600'000)(random));
            kill(child, SIGKILL);
        }
        int status = 0;
        waitpid(child, &status, 0);
        const bool isCut = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
        ASSERT_TRUE(isCut || status == 0) << "it reported an error";
        kills -= isCut;

        {
            const Game game(options);
            const Ledger ledger;  // compares itself with the save
            EXPECT_EQ(game.errors(), 0);
            if (const auto date = Date::parse(ledger.date())) options.date = *date + Span::minutes(1);
        }
        if (!isCut) std::filesystem::remove_all(options.data);  // the journey is complete, so start a new player
    }
}
