// Counts the levels won today and this week, for the leaderboards.
#pragma once
#include <cstdint>

#include "core/store/save_key.h"

namespace vantorel {

struct LeaderboardScores {
    SAVE_KEYS(DailyLeaderBoardScore, DailyLeaderBoardDate, WeeklyLeaderBoardScore, WeeklyLeaderBoardDate)

    // A date is in ticks. Reading one that is not stored yet stores the current time.
    static void IncreaseDailyLeaderBoardScore();
    static void IncreaseWeeklyLeaderBoardScore();
};

}  // namespace vantorel
