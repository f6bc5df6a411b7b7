#include "progression/ending/leaderboard_scores.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Scores = LeaderboardScores;

/// A new device goes on counting where the player's other one stopped.
bool ifNoneSaved(const Data& saved, const Data& published) { return saved.isNull() && published.asInt() != 0; }

const PublishedRules Counted{.wins = ifSaved, .takes = ifNoneSaved, .publishes = ifSaved};
const Published<int64_t> day(Scores::DailyLeaderBoardDate, Counted);
const Published<int> dayScore(Scores::DailyLeaderBoardScore, Counted);
const Published<int64_t> week(Scores::WeeklyLeaderBoardDate, Counted);
const Published<int> weekScore(Scores::WeeklyLeaderBoardScore, Counted);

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
