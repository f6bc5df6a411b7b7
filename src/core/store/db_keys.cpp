#include "core/store/db_keys.h"

#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"

namespace vantorel {

namespace {

std::string ofLevel(const char* what, int level, int subLevel) {
    return std::string(what) + "_" + std::to_string(level) + "_" + std::to_string(subLevel);
}

bool isDownloadedAnew(int truck) {
    return truck > DBKeys::TrucksAvailableInLocal && platform().appVersion == DBKeys::ForceFullyTruckUpdateVersion;
}
std::string downloadedAnew(int truck) {
    return DBKeys::ForceFullyTruck_ + std::to_string(truck) + "_" + DBKeys::ForceFullyTruckUpdateVersion;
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

std::string DBKeys::LevelFailedString(int level, int subLevel) { return ofLevel("LevelFailed", level, subLevel); }
std::string DBKeys::LevelAttemptString(int level, int subLevel) { return ofLevel("LevelAttempt", level, subLevel); }
std::string DBKeys::LevelSCFailedString(int level, int subLevel) { return ofLevel("LevelSCFailed", level, subLevel); }

const std::map<int, std::vector<SelectBoosterKey>>& DBKeys::levelsToSkipLevelScreen() {
    static const std::map<int, std::vector<SelectBoosterKey>> levels{{2, {SelectBoosterKey::NoBurnBoosterStorage}}};
    return levels;
}

bool DBKeys::IsAutoNextLevelComplete() { return SPrefs::GetInt(LastHighestLevelUnlocked) <= levelToAutoNext; }

bool DBKeys::IsNewTruck_Bundle_Download_OnCurrentVersion(int truck) {
    return !isDownloadedAnew(truck) || SPrefs::HasKey(downloadedAnew(truck));
}

void DBKeys::SetNewTruck_Bundle_Download_OnCurrentVersion(int truck) {
    if (isDownloadedAnew(truck)) SPrefs::SetBool(downloadedAnew(truck), true);
}

int64_t DBKeys::CurrentDailyDate() { return dateOf(DailyLeaderBoardDate); }
int DBKeys::CurrentDailyLeaderBoardScore() { return SPrefs::GetInt(DailyLeaderBoardScore); }
void DBKeys::IncreaseDailyLeaderBoardScore() { countWin(DailyLeaderBoardScore, DailyLeaderBoardDate, isCurrentDay); }

int64_t DBKeys::CurrentWeeklyDate() { return dateOf(WeeklyLeaderBoardDate); }
int DBKeys::CurrentWeeklyLeaderBoardScore() { return SPrefs::GetInt(WeeklyLeaderBoardScore); }
void DBKeys::IncreaseWeeklyLeaderBoardScore() {
    countWin(WeeklyLeaderBoardScore, WeeklyLeaderBoardDate, isCurrentWeek);
}

}  // namespace vantorel
