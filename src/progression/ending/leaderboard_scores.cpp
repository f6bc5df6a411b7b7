#include "progression/ending/leaderboard_scores.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "core/time/time_rules.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Scores = LeaderboardScores;

// A new device goes on counting where the player's other one stopped.
int64_t dayOf(const Data::Map&);
const PublishedGroup Day = ofPeriod(dayOf);
const Published<int64_t> day(Scores::DailyLeaderBoardDate, {.merges = greater, .group = &Day});
const Published<int> dayScore(Scores::DailyLeaderBoardScore, {.merges = greater, .group = &Day});
int64_t dayOf(const Data::Map& values) {
    return ServerTimeCheckController::endOfBegun(Date{day.of(values)}.midnight(), {});
}

int64_t weekOf(const Data::Map&);
const PublishedGroup Week = ofPeriod(weekOf);
const Published<int64_t> week(Scores::WeeklyLeaderBoardDate, {.merges = greater, .group = &Week});
const Published<int> weekScore(Scores::WeeklyLeaderBoardScore, {.merges = greater, .group = &Week});
int64_t weekOf(const Data::Map& values) {
    return ServerTimeCheckController::endOfBegun(startOfWeek(Date{week.of(values)}), {});
}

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
