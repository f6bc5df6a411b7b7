/*
 * Reads the event's unlock table from its pack and answers from it, for a given level, how far
 * each item is upgraded and whether it is there at all.
 */
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"

#include <algorithm>

#include "engine/assets/asset_search.h"
#include "engine/assets/resource.h"

namespace vantorel {

const BuildupEventTruckDataScriptable* BuildupEventTruckDataScriptable::Load() {
    const std::string name = BuildupEventStaticVariables::ResourcePathTruckUnlockData;
    if (!state<AssetSearch>().has("data/" + name + ".xml")) return nullptr;
    const BuildupEventTruckDataScriptable* table = nullptr;
    // The pointer is set after the record was read, so a failure in between leaves it null.
    guard("the build-up event's unlock table", [&] { table = &resource<BuildupEventTruckDataScriptable>(name); });
    return table;
}

// With UnlockSecond 5 and UnlockThird 9, level 4 gives 0, level 5 gives 1 and level 9 gives 2. The
// third is tested first, so it wins.
UpgradeData BuildupEventTruckDataScriptable::GetBuildEventTruckUpgradeData(int level) const {
    UpgradeData data;
    for (const ItemUpgrades& item : Upgrades)
        data.AddNewItem(item.ItemID, level >= item.UnlockThird ? 2 : level >= item.UnlockSecond ? 1 : 0);
    return data;
}

// An item that the table doesn't list counts as locked.
bool BuildupEventTruckDataScriptable::isUnlocked(const std::string& ItemID, int level) const {
    const auto item = std::ranges::find(Upgrades, ItemID, &ItemUpgrades::ItemID);
    return item != Upgrades.end() && level >= item->UnlockAtLevel;
}

}  // namespace vantorel
