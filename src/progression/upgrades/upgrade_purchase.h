// Prices and buys upgrades, for both the upgrade screen and the start popup.
#pragma once
#include "core/game_delegates.h"
#include "leveldata/item_master.h"

namespace vantorel {

struct UpgradePrice {
    int cost = 0;      // the full price in coins
    int coins = 0;     // the part that is paid in coins
    int diamonds = 0;  // the diamonds that replace the missing coins
    bool needsDiamonds() const { return diamonds > 0; }
};

/// Returns the player's upgrade level of an item, which is 0 before the first purchase.
int upgradeLevel(const ItemMaster&);
bool isUpgradeLocked(const ItemMaster&);  // true until the player reaches the item's unlock level
bool isFullyUpgraded(const ItemMaster&);

/// Returns the price of the item's next upgrade, split according to the player's current coins.
UpgradePrice priceOfUpgrade(const ItemMaster&);
/// Returns the price in coins of the level that the item has now.
UpgradePrice priceOfLastUpgrade(const ItemMaster&);

enum class UpgradeResult { Bought, NotEnoughDiamonds, NotForSale };
/// Pays and upgrades the item in one frame. The caller must ask the player first if diamonds are needed.
UpgradeResult buyUpgrade(const ItemMaster&);

/// Raised after a purchase, for tasks, achievements, events and analytics. The item already has its new level.
struct UpgradeBought : Signal<const ItemMaster&, const UpgradePrice&> {};

}  // namespace vantorel
