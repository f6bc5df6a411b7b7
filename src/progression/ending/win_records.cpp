#include "progression/ending/win_records.h"

#include <string>

#include "core/progress/game_data_save.h"
#include "core/services/byte_brew_events_header.h"
#include "core/services/statistics.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "leveldata/content/content_server.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "leveldata/tuning/azure_truck_helper.h"
#include "progression/ending/leaderboard_scores.h"
#include "progression/ending/level_won.h"
#include "progression/progress_keys.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

// ---- won levels in a row

struct WinStreak {
    int before = 0;  // the streak before the running level
};

/// Deletes the stored streak soon after the level's scene has opened. Only a win writes it back, so losing or quitting
/// ends it, even during the intro.
void endStreak(const std::string& scene) {
    if (!Sceneloader::instance || scene != Sceneloader::instance->gameplayScene) return;
    state<WinStreak>().before = SPrefs::GetInt(ProgressKeys::StreakCount);
    afterReal(world().scene(), 1, [] { SPrefs::DeleteKey(ProgressKeys::StreakCount); });
}

void countForEvents() {
    constexpr int CarRaceCountsTo = 15;
    for (const std::string event : eventsThatCountLevels())
        if (const std::string key = ByteBrewEventsHeader::PlayedLevelKey(event);
            event != ByteBrewEventsHeader::CarRace || SPrefs::GetInt(key) < CarRaceCountsTo)
            Statistics::countUp(key);
}

// ---- downloading the next truck while the player celebrates the last key

Routine download(Sceneloader& loader, int truck) {
    loader.autoDownloadTruck = truck;
    co_await service<TruckPacks>().DownloadTruck(truck);
    loader.autoDownloadTruck = 0;
}

void prepareNextTruck(const WonLevel& won) {
    const int next = SPrefs::GetInt(DBKeys::LastTruckUnlocked) + 1;
    const bool isLastKey =
        won.hasKey && SPrefs::GetInt(DBKeys::BoxKeyCounter) + 1 >= SPrefs::GetInt(DBKeys::TotalKeysToCollect);
    const TruckPacks& packs = service<TruckPacks>();
    if (isLastKey && packs.isPublished(next) && !packs.IsAvailableInLocal(next) && contentServer().isReachable())
        download(*Sceneloader::instance, next);
}

/// Requests the next truck's tuning once the truck before the current one is finished; on truck 1, once its last level
/// is unlocked.
void requestTuning(const WonLevel& won) {
    const int previous = AlwaysAliveScript::instance->CurrentTruckIndex - 1;
    const bool looksAhead = highestLevelUnlocked() >= state<TrucksLevelMaintain>().CurrentTruckLevelsEnd(previous);
    AzureTruckHelper::Raise_OnEventDataUpdate(looksAhead ? won.truck + 1 : won.truck);
}

}  // namespace

std::span<const char* const> eventsThatCountLevels() {
    static constexpr const char* All[] = {
        "Car Race",         "Like Tizzo",      "Spring Season",  "Team Treasure", "Key League",    "Weekly Challenge",
        "Endless Treasure", "Team Tournament", "Mystery Box",    "Lava Quest",    "Play Time",     "Booster Rush",
        "Welcome Back",     "Update Version",  "Food Rush",      "Multiplayer",   "Dice Event",    "Daily Task",
        "Team Quest",       "Varu Fortune",    "Dish Harvest",   "Roda Dero",     "Grocery Event", "Flower Event",
        "Varu Delivery",    "Cooking Harvest", "Signature Dish", "Free Coins"};
    return All;
}

void keepWinRecords() {
    state<Scenes>().loaded.listen(endStreak);
    // These read the keys as they were before the win.
    state<LevelWon>().add(LevelWonPlace::CompletePanel, [](const WonLevel& won) {
        SPrefs::SetInt(ProgressKeys::StreakCount, state<WinStreak>().before + 1);
        LeaderboardScores::IncreaseDailyLeaderBoardScore();
        LeaderboardScores::IncreaseWeeklyLeaderBoardScore();
        countForEvents();
        prepareNextTruck(won);
        requestTuning(won);
    });
}

}  // namespace vantorel
