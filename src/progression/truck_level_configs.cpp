/*
 * Answers questions about levels from their definitions, a tag list and the saved wins. The check
 * for a finished game asks TruckReadyForExtraShift truck by truck and also keeps a stored flag up
 * to date.
 */
#include "progression/truck_level_configs.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/session/global_variable.h"
#include "core/session/static_game_variables.h"
#include "engine/assets/resource.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {
namespace {

struct LevelTags {
    std::vector<int> extraShift;
    RECORD(LevelTags, extraShift)
};

}  // namespace

const LevelConfig* TruckLevelConfigs::GetLevelData(int level, int subLevel) {
    // The clamp also turns 0 or a negative sub-level into 1.
    return LevelConfig::Load(level, std::clamp(subLevel, 1, TruckData::SubLevels));
}

bool TruckLevelConfigs::CheckAllLevelCompletedStatus() {
    bool all = true;
    // Trucks count from 1, and the loop ends at the first one that isn't finished.
    for (int truck = 1; all && truck <= state<TrucksLevelMaintain>().TruckLength(); truck++)
        all = ExtraShiftScript::TruckReadyForExtraShift(truck);
    // The flag is written only when it changes. The cheat below affects the returned value but not
    // the stored one.
    if (all != StaticGameVariables::IsAllLevelCompleted()) StaticGameVariables::setAllLevelCompleted(all);
    return all || state<GlobalVariable>()._Cheat_bonusLevelActive;
}

bool ExtraShiftScript::CheckHardLevel(int level) {
    const LevelConfig* definition = LevelConfig::Load(level, 1);
    return definition && definition->isHard();
}

bool ExtraShiftScript::CheckForExtraShift_New(int level) {
    return std::ranges::count(resource<LevelTags>("level_tags").extraShift, level);
}

bool ExtraShiftScript::TruckReadyForExtraShift(int truck) {
    const TruckData* won = state<GameDataSave>().GetTruckData(truck);
    return won && won->AreAllLevelCompleted();
}

}  // namespace vantorel
