// The definition of a kitchen item that the player can upgrade, such as an ingredient, a fryer or a row of plates.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

ENUM(UpgradeType, ITEM = 0, EQUIPMENT = 1, PLATE = 2)

/// Each list has one entry for each upgrade level, starting at level 0.
struct ItemMaster {
    int TruckNo = 0;
    std::string ItemID, ItemName;
    UpgradeType type = UpgradeType::ITEM;
    int MinimumLevelRequiredForUpgrade = 1;  // the level that unlocks it
    std::vector<int> UpgradeCost;            // entry 0 is never paid
    std::vector<int> ItemCost;               // coins that a customer pays for it
    std::vector<int> CookTime, BurnTime;     // seconds
    std::vector<int> numberOfServing;        // the number of plates or cooking slots
    std::vector<PictureName> ItemUpgradeSprite;
    int Row = 1, Column = 1;  // its position on the upgrade screen

    RECORD(ItemMaster, TruckNo, ItemID, ItemName, type, MinimumLevelRequiredForUpgrade, UpgradeCost, ItemCost, CookTime,
           BurnTime, numberOfServing, ItemUpgradeSprite, Row, Column)

    // The values to use in the game: those of TruckTuning if it has any, otherwise the fields above.
    const std::string& _ItemName() const;
    int _MinimumLevelRequiredForUpgrade() const;
    const std::vector<int>& _UpgradeCost() const;
    const std::vector<int>& _ItemCost() const;
    const std::vector<int>& _CookTime() const;
    const std::vector<int>& _numberOfServing() const;
    /// The current level can override the burn time. An item that never burns is not affected.
    std::vector<int> _BurnTime() const;

    /// Returns the list's entry for an upgrade level, clamped to the list. Returns `otherwise` if the list is empty.
    static int at(const std::vector<int>& list, int upgradeLevel, int otherwise = 0);
};

}  // namespace vantorel
