/*
 * Chooses the values that the game uses for an item: those of TruckTuning where they are usable,
 * otherwise the item's own. Each getter looks the tuning up again by TruckNo and ItemID, and a
 * returned reference points into the tuning or the item itself. The burn time comes from the
 * running level instead.
 */
#include "leveldata/item_master.h"

#include <algorithm>

#include "core/session/always_alive_script.h"
#include "leveldata/truck_tuning.h"

namespace vantorel {
namespace {

// A tuned list is taken whole or not at all. If the item has {5, 10, 15}, a tuned {6, 12} is
// ignored, because level 2 would have no entry. A longer list is accepted.
const std::vector<int>& tuned(const ItemMaster& item, std::vector<int> ItemTuning::* list, const std::vector<int>& own,
                              int minimum = 0) {
    const ItemTuning* tuning = service<TruckTuning>().item(item.TruckNo, item.ItemID);
    if (!tuning) return own;
    const std::vector<int>& values = tuning->*list;
    const bool isTooLow = std::ranges::any_of(values, [minimum](int value) { return value < minimum; });
    return values.size() < own.size() || isTooLow ? own : values;
}

}  // namespace

const std::string& ItemMaster::_ItemName() const {
    const ItemTuning* tuning = service<TruckTuning>().item(TruckNo, ItemID);
    return tuning && !tuning->ItemName.empty() ? tuning->ItemName : ItemName;
}
int ItemMaster::_MinimumLevelRequiredForUpgrade() const {
    const ItemTuning* tuning = service<TruckTuning>().item(TruckNo, ItemID);
    return tuning ? tuning->MinimumLevelRequiredForUpgrade : MinimumLevelRequiredForUpgrade;
}
const std::vector<int>& ItemMaster::_UpgradeCost() const { return tuned(*this, &ItemTuning::UpgradeCost, UpgradeCost); }
const std::vector<int>& ItemMaster::_ItemCost() const { return tuned(*this, &ItemTuning::ItemCost, ItemCost); }
const std::vector<int>& ItemMaster::_CookTime() const { return tuned(*this, &ItemTuning::CookTime, CookTime); }
const std::vector<int>& ItemMaster::_numberOfServing() const {
    return tuned(*this, &ItemTuning::numberOfServing, numberOfServing, 1);  // a station without slots cooks nothing
}

std::vector<int> ItemMaster::_BurnTime() const {
    const auto& root = AlwaysAliveScript::instance;
    int levels = root && root->CurrentLevelConfig ? root->CurrentLevelConfig->_BurnTime() : 0;
    // One nonzero entry is enough to count as burning. With 6 from the level, {8, 0, 10} becomes
    // {6, 6, 6}, while {0, 0, 0} stays.
    bool burns = std::ranges::any_of(BurnTime, [](int seconds) { return seconds != 0; });
    return levels > 0 && burns ? std::vector<int>(BurnTime.size(), levels) : BurnTime;
}

int ItemMaster::at(const std::vector<int>& list, int upgradeLevel, int otherwise) {
    // This must come first, since clamp() needs an upper bound that isn't below 0. With three
    // entries, level 5 gives entry 2.
    if (list.empty()) return otherwise;
    return list[size_t(std::clamp(upgradeLevel, 0, int(list.size()) - 1))];
}

}  // namespace vantorel
