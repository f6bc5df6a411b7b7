// The process may end at any moment.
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
#include "support/first_word.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

constexpr int FirstLevelOfTruck3 = 31;

/// Plays until it is killed. Earns a coin in each frame, and tells how many were there before.
[[noreturn]] void play(const std::filesystem::path& folder, int tell) {
    Game game(wholeGameOptions(folder));
    startGame();
    for (int coins = 0; game.errors() == 0; game.step(1. / 60)) {
        coins = MyDB::GetIntData(DBKeys::GameTotalCoins);
        if (write(tell, &coins, sizeof coins) != sizeof coins) break;
        MyDB::SaveRewardData(RewardType::Coin, 1);
    }
    _exit(1);
}

/// A journey, from where it was cut. With `writes` it is cut at that change of the save, in the midst of a step.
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
        if (run % 2) awaitFirstWord(line[0]);
        usleep(std::uniform_int_distribution(1'000, 200'000)(random));
        kill(child, SIGKILL);
        int status = 0, told = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "it met a fault in run " << run;
        for (runsThatPlayed++; read(line[0], &told, sizeof told) == sizeof told; coins = told)
            ASSERT_GE(told, coins) << "coins are missing in run " << run;
        if (told == 0) runsThatPlayed--;
        close(line[0]);
    }
    EXPECT_GT(runsThatPlayed, 10);
    for (const auto& file : std::filesystem::directory_iterator(folder))
        EXPECT_EQ(file.path().string().find("broken"), std::string::npos) << file.path();
    std::filesystem::remove_all(folder);
}

/// KILLS=200 ./test Killed.Journey for a whole one.
TEST(Killed, JourneyGoesOnWhereItWasCut) {
    const TempFolder folder;
    GameOptions options = wholeGameOptions(folder.path);
    const char* wanted = std::getenv("KILLS");
    std::mt19937 random(11);
    for (int kills = wanted ? std::atoi(wanted) : 12; kills > 0 && !HasFailure(); options.seed++) {
        const int writes = kills % 2 ? std::uniform_int_distribution(1, 200)(random) : 0;
        const pid_t child = fork();
        if (child == 0) travel(options, writes);
        if (!writes) {
            usleep(std::uniform_int_distribution(1'000, 600'000)(random));
            kill(child, SIGKILL);
        }
        int status = 0;
        waitpid(child, &status, 0);
        const bool isCut = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
        ASSERT_TRUE(isCut || status == 0) << "it met a fault";
        kills -= isCut;

        Game game(options);
        const Ledger ledger;  // compares itself with the save
        EXPECT_EQ(game.errors(), 0);
        if (const auto date = Date::parse(ledger.date())) options.date = *date + Span::minutes(1);
        if (!isCut) std::filesystem::remove_all(options.data);  // arrived: another player begins
    }
}
