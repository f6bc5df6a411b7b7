// A player comes back on each day of a week, over the end of the year. build/two_months plays 60 days.
#include <gtest/gtest.h>

#include "core/progress/game_data_save.h"
#include "core/services/purchases.h"
#include "playtest/days/game_session.h"
#include "playtest/ledger.h"
#include "support/temp_folder.h"

using namespace vantorel;

namespace {

/// Whatever the player does, most coins come from playing.
void expectLevelsToPayMost() {
    // Sums the coins earned under an account of the ledger.
    const auto earned = [](const char* account) { return state<Ledger>().sum(account, {RewardType::Coin}).earned; };
    const int levels = earned("progression/ending/level_won"), doubled = earned("ending/level_complete_script");
    // The starting coins, the won levels and the doubling are taken off the sum. With a sum of
    // 1000, a start of 100, levels of 500 and doubling of 50, the comparison is 500 against 350.
    EXPECT_GT(levels, earned("") - earned("start") - levels - doubled) << state<Ledger>().report();
}

}  // namespace

struct DailyPlayerTest : testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(Buys, DailyPlayerTest, testing::Bool(), testing::PrintToStringParamName());

TEST_P(DailyPlayerTest, PlaysAWeekWithoutAnError) {
    const TempFolder folder;
    const PlayerPlan plan{.days = 7, .minutes = 8, .firstDay = Date::of(2026, 12, 28), .buys = GetParam()};
    int sessions = 0, level = 0, purchases = 0;
    for (;; sessions++) {
        // Each round builds a new session on the same folder, so progress passes from one to the
        // next only through the save.
        GameSession session(plan, folder.path);
        // The session that finds the plan finished serves just to read the ledger, and the break
        // keeps it out of the count.
        if (session.isAfterTheLast()) {
            if (!GetParam()) expectLevelsToPayMost();
            break;
        }
        // Attached again in each round, because the state it listens to belongs to that session's
        // game.
        state<Purchases>().granted.listen([&](const Purchase&, const auto&) { purchases++; });
        while (session.step()) {
        }
        session.quit();
        ASSERT_EQ(game().errors(), 0) << game().clock.utc.text() << ": " << testing::PrintToString(game().errorTexts());
        level = highestLevelUnlocked();
    }
    EXPECT_GE(sessions, 5);
    EXPECT_GE(level, 15);
    // Purchases must happen if the plan allows them, and must not otherwise.
    EXPECT_EQ(purchases > 0, GetParam());
}
