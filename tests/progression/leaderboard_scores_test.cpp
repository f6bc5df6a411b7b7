/*
 * Counts wins at chosen moments and checks that the daily score starts again with a new date and
 * the weekly one with a new Monday. The limits of the week are then checked to the tick.
 */
#include "progression/ending/leaderboard_scores.h"

#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "support/game_test.h"

namespace vantorel {
namespace {

using LeaderboardScoresTest = GameTest;

TEST_F(LeaderboardScoresTest, WinsAreCountedByDayAndWeek) {
    struct Win {
        // The scores expected after the win. The rows share one store and build on each other, so
        // their order matters: the win on the 21st, a Monday, puts both back to 1.
        int day, hour, today, week;
    };
    for (const Win& win : {
             Win{16, 10, 1, 1},  // a Wednesday
             Win{16, 23, 2, 2},
             Win{19, 9, 1, 3},
             Win{20, 9, 1, 4},  // on Sunday the week still runs
             Win{20, 10, 2, 5},
             Win{21, 9, 1, 1},
             Win{27, 9, 1, 2},
             Win{27, 10, 2, 3},
         }) {
        game.clock.utc = Date::of(2026, 12, win.day, win.hour);
        LeaderboardScores::IncreaseDailyLeaderBoardScore();
        LeaderboardScores::IncreaseWeeklyLeaderBoardScore();
        EXPECT_EQ(SPrefs::GetInt(LeaderboardScores::DailyLeaderBoardScore), win.today) << win.day;
        EXPECT_EQ(SPrefs::GetInt(LeaderboardScores::WeeklyLeaderBoardScore), win.week) << win.day;
    }
    const Date wednesday = Date::of(2026, 12, 16, 10);
    // Monday's first tick belongs to the week, and the next Monday's first tick no longer does.
    EXPECT_TRUE(isCurrentWeek(Date::of(2026, 12, 14).ticks, wednesday));
    EXPECT_FALSE(isCurrentWeek(Date::of(2026, 12, 14).ticks - 1, wednesday));
    EXPECT_TRUE(isCurrentWeek(Date::of(2026, 12, 21).ticks - 1, wednesday));
    EXPECT_FALSE(isCurrentWeek(Date::of(2026, 12, 21).ticks, wednesday));
    EXPECT_FALSE(isCurrentWeek(0, wednesday));
}

}  // namespace
}  // namespace vantorel
