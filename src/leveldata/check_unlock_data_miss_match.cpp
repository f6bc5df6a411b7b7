/*
 * Compares the unlock level of every ordered dish with the level that orders it, and collects the
 * dishes that unlock too late. Data that doesn't fit together, such as an order for a dish that
 * the menu lacks, ends the search with a DataError.
 */
#include "leveldata/check_unlock_data_miss_match.h"

#include "core/progress/game_data_save.h"
#include "engine/scene/game.h"
#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {

std::vector<CheckUnlockDataMissMatch::MissMatchedItem> CheckUnlockDataMissMatch::allMissMatchedData(int truck) {
    const TruckMenu* menu = TruckMenu::Load(truck);
    if (!menu) throw DataError("truck " + std::to_string(truck) + " has no menu");
    // A dish that is ordered several times too early is listed once for each order item.
    std::vector<MissMatchedItem> found;
    const auto levels = state<TrucksLevelMaintain>().levels(truck);
    for (int level = levels.first; level <= levels.last; level++)
        for (int subLevel = 1; subLevel <= TruckData::SubLevels; subLevel++) {
            const LevelConfig* config = LevelConfig::Load(level, subLevel);
            if (!config) throw DataError("there is no level " + std::to_string(level) + "-" + std::to_string(subLevel));
            for (const Order& order : config->_orders())
                for (const OrderItem& item : order.orderItems) {
                    const FoodItem* dish = menu->dish(item.code());
                    if (!dish) throw DataError("the menu has no dish '" + item.code() + "'");
                    const int unlock = menu->unlockLevel(*dish);
                    // Level 5-1 may order dishes that unlock at level 5 or before, while 5-2 and
                    // 5-3 also accept level 6. A dish that unlocks at 6 is therefore reported for
                    // 5-1 only.
                    if (unlock > (subLevel == 1 ? level : level + 1))
                        found.push_back({level, subLevel, item.code(), unlock});
                }
        }
    return found;
}

}  // namespace vantorel
