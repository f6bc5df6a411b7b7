#include "career.h"

#include "core/store/db_keys.h"

using namespace vantorel;

void Career::buyUpgrades(const TruckMenu& menu, int level) {
    // Before that the levels follow one another without a chance to buy anything.
    while (level > DBKeys::levelToAutoNext) {
        const ItemMaster* best = nullptr;
        int price = 0;
        for (const ItemMaster& item : menu.items) {
            size_t next = size_t(owned[item.ItemID]) + 1;
            // What this very level brings can't have been upgraded before it.
            if (item.MinimumLevelRequiredForUpgrade >= level || next >= item.UpgradeCost.size()) continue;
            if (!best || item.UpgradeCost[next] < price) best = &item, price = item.UpgradeCost[next];
        }
        if (!best || float(price) > coins * .7f) return;
        coins -= float(price);
        owned[best->ItemID]++;
    }
}

int Career::upgrades() const {
    int count = 0;
    for (const auto& [id, level] : owned) count += level;
    return count;
}

float payOf(const LevelConfig& level) {
    return float(level.levelTarget == LevelTarget::COINS ? level.targetValue : 10 * level.targetValue);
}
