// A player comes back on each day of a week, over the end of the year. build/two_months plays 60 days.
#include <gtest/gtest.h>

#include "core/progress/game_data_save.h"
#include "core/services/purchases.h"
#include "playtest/days/game_session.h"
#include "support/temp_folder.h"

using namespace vantorel;

struct DailyPlayerTest : testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(Buys, DailyPlayerTest, testing::Bool(), testing::PrintToStringParamName());

TEST_P(DailyPlayerTest, PlaysAWeekWithoutAnError) {
    const TempFolder folder;
    const PlayerPlan plan{.days = 7, .minutes = 8, .firstDay = Date::of(2026, 12, 28), .buys = GetParam()};
    int sessions = 0, level = 0, purchases = 0;
    for (;; sessions++) {
        GameSession session(plan, folder.path);
        if (session.isAfterTheLast()) break;
        state<Purchases>().granted.listen([&](const Purchase&, const auto&) { purchases++; });
        while (session.step()) {
        }
        session.quit();
        ASSERT_EQ(game().errors(), 0) << game().clock.utc.text() << ": " << testing::PrintToString(game().errorTexts());
        level = HighestLevelUnlocked();
    }
    EXPECT_GE(sessions, 5);
    EXPECT_GE(level, 15);
    EXPECT_EQ(purchases > 0, GetParam());
}
