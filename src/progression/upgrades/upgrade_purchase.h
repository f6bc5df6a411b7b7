// What an upgrade costs, and buying it: the same on the upgrade screen and on the start panel.
#pragma once
#include "core/game_delegates.h"
#include "leveldata/item_master.h"

namespace vantorel {

struct UpgradePrice {
    int cost = 0;      // in coins
    int coins = 0;     // paid in coins,
    int diamonds = 0;  // and in diamonds for the coins that are missing
    bool needsDiamonds() const { return diamonds > 0; }
};

/// The player's upgrade level of an item: 0 when none was bought.
int UpgradeLevel(const ItemMaster&);
bool IsUpgradeLocked(const ItemMaster&);  // the player hasn't reached its level
bool IsFullyUpgraded(const ItemMaster&);

/// Of the next upgrade, with what the player owns now.
UpgradePrice PriceOfUpgrade(const ItemMaster&);

enum class UpgradeResult { Bought, NotEnoughDiamonds, NotForSale };
/// Pays and raises the item in one step. Asking first whether the player wants to pay diamonds is the screen's affair.
UpgradeResult BuyUpgrade(const ItemMaster&);

/// For tasks, achievements, events and the reports. The item has its new level.
struct UpgradeBought : Signal<const ItemMaster&, const UpgradePrice&> {};

}  // namespace vantorel
