#include "progression/ending/leaderboard_scores.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Scores = LeaderboardScores;
const Published<int64_t> day(Scores::DailyLeaderBoardDate, {.wins = ifSaved, .publishes = ifSaved});
const Published<int> dayScore(Scores::DailyLeaderBoardScore, {.wins = ifSaved});
const Published<int64_t> week(Scores::WeeklyLeaderBoardDate, {.wins = ifSaved, .publishes = ifSaved});
const Published<int> weekScore(Scores::WeeklyLeaderBoardScore, {.wins = ifSaved});

int64_t dateOf(const char* key) {
    if (!SPrefs::HasKey(key)) SPrefs::SetString(key, std::to_string(GameUtilities::Now().ticks));
    return numberIn<int64_t>(SPrefs::GetString(key)).value_or(0);
}

void countWin(const char* scoreKey, const char* dateKey, bool (*isCurrent)(int64_t, Date)) {
    const Date now = GameUtilities::Now();
    if (isCurrent(dateOf(dateKey), now)) {
        SPrefs::SetInt(scoreKey, SPrefs::GetInt(scoreKey) + 1);
    } else {
        SPrefs::SetInt(scoreKey, 1);
        SPrefs::SetString(dateKey, std::to_string(now.ticks));
    }
}

}  // namespace

void LeaderboardScores::IncreaseDailyLeaderBoardScore() {
    countWin(DailyLeaderBoardScore, DailyLeaderBoardDate, isCurrentDay);
}

void LeaderboardScores::IncreaseWeeklyLeaderBoardScore() {
    countWin(WeeklyLeaderBoardScore, WeeklyLeaderBoardDate, isCurrentWeek);
}

}  // namespace vantorel
