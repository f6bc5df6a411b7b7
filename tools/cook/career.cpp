#include "career.h"

#include <utility>

#include "core/progress/game_data_save.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"

using namespace vantorel;

namespace {

constexpr int FirstLevelWithUpgrades = 5;  // the game first leads to the upgrades one level earlier
constexpr float GiftForTruck = 500;        // as in assets/data/truck_complete_rewards.xml
constexpr int CoinsForOne = 10;            // a dish or like, in levels that have those as their target

/// Estimates what a won level brings.
float payOf(const LevelConfig& level) {
    constexpr float Extra = 1.3f;  // tips, gifts and doubled rewards
    const int pay = level.levelTarget == LevelTarget::COINS ? level.targetValue : CoinsForOne * level.targetValue;
    return float(pay) * Extra;
}

}  // namespace

void Career::prepare(const TruckMenu& menu, int level) {
    const int truck = menu.items.at(0).TruckNo;
    if (std::exchange(truck_, truck) != truck) owned.clear(), coins_ += GiftForTruck;
    while (level >= FirstLevelWithUpgrades) {
        const ItemMaster* best = nullptr;
        int price = 0;
        for (const ItemMaster& item : menu.items) {
            const size_t next = size_t(owned[item.ItemID]) + 1;
            // An item that this level unlocks can't have been upgraded before it.
            if (item.MinimumLevelRequiredForUpgrade >= level || next >= item.UpgradeCost.size()) continue;
            if (!best || item.UpgradeCost[next] < price) best = &item, price = item.UpgradeCost[next];
        }
        if (!best || float(price) > coins_ * .7f) return;
        coins_ -= float(price);
        owned[best->ItemID]++;
    }
}

void Career::win(const std::vector<LevelConfig>& subLevels) {
    for (const LevelConfig& subLevel : subLevels) {
        coins_ += payOf(subLevel);
        if (subLevel.Key) return;
    }
}

void Career::advanceTo(int level) {
    for (int earlier = 1; earlier < level; earlier++) {
        const TruckMenu* menu =
            TruckMenu::Load(engine::state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(earlier));
        const std::vector<LevelConfig> subLevels = subLevelsOf(earlier);
        if (!menu || subLevels.empty()) continue;
        prepare(*menu, earlier);
        win(subLevels);
    }
}

std::vector<LevelConfig> subLevelsOf(int level) {
    std::vector<LevelConfig> subLevels;
    for (int subLevel = 1; subLevel <= TruckData::SubLevels; subLevel++)
        if (const LevelConfig* found = LevelConfig::Load(level, subLevel)) subLevels.push_back(*found);
    return subLevels;
}

int Career::upgrades() const {
    int count = 0;
    for (const auto& [id, level] : owned) count += level;
    return count;
}
