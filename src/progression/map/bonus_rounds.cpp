/*
 * Draws the truck and the level of a bonus round from the game's shared random source.
 */
#include "progression/map/bonus_rounds.h"

#include <vector>

#include "core/progress/game_data_save.h"
#include "core/session/bonus_level_static_variables.h"
#include "engine/scene/game.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {

int BonusRounds::randomTruck() {
    std::vector<int> trucks;
    for (int truck = 1; truck <= state<TrucksLevelMaintain>().TruckLength(); truck++)
        if (service<TruckPacks>().IsAvailableInLocal(truck)) trucks.push_back(truck);
    // Truck 1 stands in when no pack is on the device, since there is nothing to pick from.
    return trucks.empty() ? 1 : game().random.pick(trucks);
}

LevelToStart BonusRounds::randomLevel(int truck) {
    const auto& trucks = state<TrucksLevelMaintain>();
    Random& random = game().random;
    // The upper bound is exclusive, which leaves out the last level: a start of 10 and an end of
    // 20 give 11 to 19.
    const int level = random.range(trucks.CurrentTruckStart(truck) + 1, trucks.CurrentTruckLevelsEnd(truck));
    return {.level = level,
            .subLevel = random.range(1, TruckData::SubLevels + 1),
            .kind = LevelToStart::BonusLevel,
            .number = BonusLevelStaticVariables::GetCurrentLevel()};
}

}  // namespace vantorel
