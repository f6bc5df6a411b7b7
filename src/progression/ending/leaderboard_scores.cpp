/*
 * Counts wins per day and per week in saved scores, each kept with a date that tells its period.
 * countWin() adds to the score while the date is current and otherwise starts again at 1. The two
 * PublishedScore objects join score and date in one group that ends with its period.
 */
#include "progression/ending/leaderboard_scores.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "core/time/time_rules.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

using Scores = LeaderboardScores;

/// Publishes the levels won in a day or a week. A new device goes on counting where the player's other one stopped.
class PublishedScore {
public:
    PublishedScore(const char* score, const char* date, Date (*startOf)(Date))
        : startOf_(startOf), date_(date, inPeriod()), score_(score, inPeriod()) {}

private:
    PublishedRules inPeriod() const { return {.merges = greater, .endsWithPlayer = true, .group = &period_}; }

    Date (*startOf_)(Date);
    // Must be declared before date_ and score_, because members are initialised in this order and
    // both take its address.
    PublishedGroup period_ = ofPeriod([this](const Data::Map& values) {
        return ServerTimeCheckController::endOfBegun(startOf_(Date{date_.of(values)}), {});
    });
    Published<int64_t> date_;
    Published<int> score_;
};

Date startOfDay(Date date) { return date.midnight(); }

const PublishedScore day(Scores::DailyLeaderBoardScore, Scores::DailyLeaderBoardDate, startOfDay);
const PublishedScore week(Scores::WeeklyLeaderBoardScore, Scores::WeeklyLeaderBoardDate, startOfWeek);

int64_t dateOf(const char* key) {
    // The first win finds no date, so the present one is stored and the win counts as current.
    // Text that holds no number gives 0.
    if (!SPrefs::HasKey(key)) SPrefs::SetString(key, std::to_string(GameUtilities::Now().ticks));
    return numberIn<int64_t>(SPrefs::GetString(key)).value_or(0);
}

void countWin(const char* scoreKey, const char* dateKey, bool (*isCurrent)(int64_t, Date)) {
    const Date now = GameUtilities::Now();
    if (isCurrent(dateOf(dateKey), now)) {
        // The date stays that of the period's first win. A score of 4 becomes 5 here; once the
        // period is over, the next win sets 1 and a new date.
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
