// A kitchen item that the player upgrades: an ingredient, a fryer, a row of plates.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

ENUM(UpgradeType, ITEM = 0, EQUIPMENT = 1, PLATE = 2)

/// Lists have an entry for each upgrade level, from 0.
struct ItemMaster {
    int TruckNo = 0;
    std::string ItemID, ItemName;
    UpgradeType type = UpgradeType::ITEM;
    int MinimumLevelRequiredForUpgrade = 1;  // the level that unlocks it
    std::vector<int> UpgradeCost;            // entry 0 is never paid
    std::vector<int> ItemCost;               // coins that a customer pays for it
    std::vector<int> CookTime, BurnTime;     // seconds
    std::vector<int> numberOfServing;        // plates, or places to cook on
    std::vector<PictureName> ItemUpgradeSprite;
    int Row = 1, Column = 1;  // on the upgrade screen

    RECORD(ItemMaster, TruckNo, ItemID, ItemName, type, MinimumLevelRequiredForUpgrade, UpgradeCost, ItemCost, CookTime,
           BurnTime, numberOfServing, ItemUpgradeSprite, Row, Column)

    // What holds in play: the fields, unless the truck's tuning knows better.
    const std::string& _ItemName() const;
    int _MinimumLevelRequiredForUpgrade() const;
    const std::vector<int>& _UpgradeCost() const;
    const std::vector<int>& _ItemCost() const;
    const std::vector<int>& _CookTime() const;
    const std::vector<int>& _numberOfServing() const;
    /// The present level may say how long everything takes to burn. What never burns stays so.
    std::vector<int> _BurnTime() const;

    /// The entry of an upgrade level, or the nearest; `otherwise` for an empty list.
    static int at(const std::vector<int>& list, int upgradeLevel, int otherwise = 0);
};

}  // namespace vantorel
