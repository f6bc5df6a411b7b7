// Counts the levels won today and this week, for the leaderboards.
#pragma once
#include <cstdint>

#include "core/store/save_key.h"

namespace vantorel {

struct LeaderboardScores {
    SAVE_KEYS(DailyLeaderBoardScore, DailyLeaderBoardDate, WeeklyLeaderBoardScore, WeeklyLeaderBoardDate)

    static void IncreaseDailyLeaderBoardScore();
    static void IncreaseWeeklyLeaderBoardScore();
};

}  // namespace vantorel
