// What a truck cooks with and what its customers can order.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "leveldata/item_master.h"

namespace vantorel {

/// A dish that can be ordered. It costs what its items cost, and waits until all of them are unlocked.
struct FoodItem {
    std::string ItemCode;
    PictureName picture;  // on plates and in orders
    std::vector<std::string> items;
    RECORD(FoodItem, ItemCode, picture, items)
};

struct TruckMenu {
    std::vector<ItemMaster> items;
    std::vector<FoodItem> dishes;
    std::vector<FoodItem> steps;  // what lies on a plate before it is a dish: a bun, a sauce too few
    RECORD(TruckMenu, items, dishes, steps)

    /// From assets/data/menus/. Null when the truck has none, or only a faulty one, which is reported.
    static const TruckMenu* Load(int truck);

    const ItemMaster* item(const std::string& ItemID) const;
    const FoodItem* dish(const std::string& ItemCode) const;
    const FoodItem* food(const std::string& ItemCode) const;  // also a step
    int unlockLevel(const FoodItem&) const;
    int price(const FoodItem&, const std::map<std::string, int>& upgradeLevels) const;  // by ItemID
};

}  // namespace vantorel
