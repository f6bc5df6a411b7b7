/*
 * Works out a level's state from saved progress and chooses the level to play from it.
 * statusOfLevel reads the save, currentLevelOf applies it to the unlocked levels of one truck, and
 * nextLevelToPlay weighs the truck on the map against the last unlocked one. Nothing is kept
 * between calls, so a result is out of date once progress changes.
 */
#include "progression/map/level_status.h"

#include <algorithm>
#include <optional>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/keys/game_keys.h"
#include "progression/truck_level_configs.h"

namespace vantorel {
namespace {

constexpr int SubLevels = TruckData::SubLevels;

}  // namespace

LevelStatus statusOfLevel(int level) {
    LevelStatus status{.level = level};
    if (level > highestLevelUnlocked()) return status;
    const int truck = state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(level);
    const TruckData* progress = state<GameDataSave>().GetTruckData(truck);
    status.won = progress ? std::clamp(progress->GetLevelStatus(level), 0, SubLevels) : 0;
    // If the key is in sub-level 2, it is still to be won while 0 or 1 are won.
    status.hasKey = truck == SPrefs::GetInt(DBKeys::LastTruckUnlocked) && GameKeys::keySubLevel(level) > status.won;

    using enum LevelState;
    if (status.won == SubLevels)
        status.state =
            ExtraShiftScript::TruckReadyForExtraShift(truck) && ExtraShiftScript::CheckForExtraShift_New(level)
                ? ExtraShift
                : FullyCompleted;
    else
        status.state = status.won == SubLevels - 1 && ExtraShiftScript::CheckHardLevel(level) ? Hard : Unlocked;
    return status;
}

LevelStatus currentLevelOf(int truck) {
    const auto& trucks = state<TrucksLevelMaintain>();
    std::optional<LevelStatus> unfinished, extraShift;
    LevelStatus last = statusOfLevel(trucks.CurrentTruckStart(truck) + 1);
    // A key ends the search at once. Otherwise the first unfinished level is kept, but each extra
    // shift replaces the one before, so the last of them is returned.
    for (int level = last.level; level <= std::min(trucks.CurrentTruckLevelsEnd(truck), highestLevelUnlocked());
         level++) {
        last = statusOfLevel(level);
        if (last.hasKey) return last;
        if (last.state == LevelState::ExtraShift)
            extraShift = last;
        else if (last.playable() && !unfinished)
            unfinished = last;
    }
    return unfinished.value_or(extraShift.value_or(last));
}

LevelStatus nextLevelToPlay() {
    const LevelStatus here = currentLevelOf(AlwaysAliveScript::instance->CurrentTruckIndex);
    if (here.state == LevelState::ExtraShift) return here;
    const LevelStatus newest = currentLevelOf(SPrefs::GetInt(DBKeys::LastTruckUnlocked));
    // The map's truck is chosen only if it has something to play and the newest has not.
    return newest.playable() || !here.playable() ? newest : here;
}

LevelToStart toStart(const LevelStatus& status) {
    return {.level = status.level, .subLevel = status.won + 1, .state = status.state};
}

void openStartPanelOf(const LevelStatus& status) { NewLevelPanel::InitAndOpenPanel(toStart(status)); }

}  // namespace vantorel
