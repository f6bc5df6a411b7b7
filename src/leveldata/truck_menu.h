// A truck's kitchen items and the dishes that its customers can order.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "leveldata/item_master.h"

namespace vantorel {

/// A dish. Its price is the sum of its items' prices, and it can be ordered once all of them are unlocked.
struct FoodItem {
    std::string ItemCode;
    PictureName picture;  // shown on plates and in orders
    std::vector<std::string> items;
    RECORD(FoodItem, ItemCode, picture, items)
};

/// Returns the name that a truck's menu, kitchen table and template share, such as "truck_3".
std::string kitchenName(int truck);

struct TruckMenu {
    std::vector<ItemMaster> items;
    std::vector<FoodItem> dishes;
    std::vector<FoodItem> steps;  // unfinished dishes, such as a bare bun
    RECORD(TruckMenu, items, dishes, steps)

    /// Loads a menu from assets/data/menus/. Returns null if it doesn't exist, or if it has an error, which is
    /// reported.
    static const TruckMenu* Load(int truck);
    /// Loads a kitchen's menu by name, such as "ramadan". The items of an event's kitchen have the truck number 0.
    static const TruckMenu* Load(const std::string& kitchen);

    const ItemMaster* item(const std::string& ItemID) const;
    const FoodItem* dish(const std::string& ItemCode) const;
    const FoodItem* food(const std::string& ItemCode) const;  // finds a dish or a step
    int unlockLevel(const FoodItem&) const;
    int price(const FoodItem&, const std::map<std::string, int>& upgradeLevels) const;  // the map's keys are ItemIDs
};

}  // namespace vantorel
