/*
 * Holds the rules for levels, locks and prices, and carries out a purchase. Costs are indexed by
 * level, so the next upgrade is priced at the current level plus one. Buying checks everything
 * first, then takes the payment, saves the level and tells the listeners.
 */
#include "progression/upgrades/upgrade_purchase.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "progression/upgrades/upgrade_keys.h"

namespace vantorel {
namespace {

constexpr int CoinsForADiamond = 20;

void count(const char* key, int amount) {
    if (amount > 0) SPrefs::SetInt(key, SPrefs::GetInt(key) + amount);
}

}  // namespace

int upgradeLevel(const ItemMaster& item) {
    const UpgradeData* upgrades = state<GameDataSave>().GetUpgradeData(item.TruckNo);
    return upgrades ? std::max(0, upgrades->GetUpgradeStatus(item.ItemID)) : 0;
}

bool isUpgradeLocked(const ItemMaster& item) {
    // An earlier version of the game unlocked some items earlier. What was bought then stays unlocked.
    return highestLevelUnlocked() < item._MinimumLevelRequiredForUpgrade() && upgradeLevel(item) == 0;
}

// With four costs the highest level is 3. An item without costs counts as full.
bool isFullyUpgraded(const ItemMaster& item) { return upgradeLevel(item) + 1 >= int(item._UpgradeCost().size()); }

UpgradePrice priceOfUpgrade(const ItemMaster& item) {
    const int cost = ItemMaster::at(item._UpgradeCost(), upgradeLevel(item) + 1);
    const int coins = MyDB::GetRewardData(RewardType::Coin);
    if (coins >= cost) return {cost, cost, 0};
    // All the coins are used, and diamonds cover the rest, rounded down but at least 1: 50 missing
    // coins cost 2 diamonds, 10 cost 1.
    return {cost, coins, std::max(1, (cost - coins) / CoinsForADiamond)};
}

UpgradePrice priceOfLastUpgrade(const ItemMaster& item) {
    const int cost = ItemMaster::at(item._UpgradeCost(), upgradeLevel(item));
    return {cost, cost, 0};
}

UpgradeResult buyUpgrade(const ItemMaster& item) {
    if (isUpgradeLocked(item) || isFullyUpgraded(item)) return UpgradeResult::NotForSale;
    const UpgradePrice price = priceOfUpgrade(item);
    // Coins need no check, because the price never asks for more than the balance.
    if (MyDB::GetRewardData(RewardType::Diamond) < price.diamonds) return UpgradeResult::NotEnoughDiamonds;
    if (price.coins) MyDB::SaveRewardData(RewardType::Coin, -price.coins);
    if (price.diamonds) MyDB::SaveRewardData(RewardType::Diamond, -price.diamonds);
    count(UpgradeKeys::TotalCoinSpentOnUpgrade, price.coins);
    count(UpgradeKeys::TotalGemsSpentOnUpgrade, price.diamonds);
    state<GameDataSave>().SaveItemUpgrade(item.TruckNo, item.ItemID);
    // Raised last, because listeners read the new level.
    state<UpgradeBought>().raise(item, price);
    return UpgradeResult::Bought;
}

}  // namespace vantorel
