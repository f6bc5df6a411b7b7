/*
 * Loads kitchen menus from XML, checks them and answers questions about their items and dishes.
 * Load finds the file and passes readMenu to the asset cache, which owns the result. The checks in
 * readMenu matter later: unlockLevel and price dereference the items of a dish without testing for
 * null.
 */
#include "leveldata/truck_menu.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <memory>
#include <string_view>

#include "engine/assets/asset_search.h"
#include "engine/assets/resource.h"

namespace vantorel {
namespace {

constexpr std::string_view TruckPrefix = "truck_";

// "truck_3" gives 3. A name without the prefix, such as "ramadan", or without a number after it
// gives 0.
int truckOf(std::string_view kitchen) {
    return kitchen.starts_with(TruckPrefix) ? engine::numberIn<int>(kitchen.substr(TruckPrefix.size())).value_or(0) : 0;
}

TruckMenu readMenu(const std::string& name, int truck) {
    TruckMenu menu = resource<TruckMenu>(name);
    for (ItemMaster& item : menu.items) {
        // The truck number comes from the kitchen's name, so it replaces whatever the record held.
        item.TruckNo = truck;
        for (const auto* list :
             {&item.UpgradeCost, &item.ItemCost, &item.CookTime, &item.BurnTime, &item.numberOfServing})
            if (std::ranges::any_of(*list, [](int value) { return value < 0; }))
                throw DataError("data/" + name + ".xml: item " + item.ItemID + " has a negative number");
    }
    if (menu.dishes.empty()) throw DataError("data/" + name + ".xml: it has no dishes");
    // Only dishes are checked here, not steps, so a step may name an item that the menu lacks.
    for (const FoodItem& dish : menu.dishes)
        for (const std::string& item : dish.items)
            if (!menu.item(item))
                throw DataError("data/" + name + ".xml: dish " + dish.ItemCode + ": there is no item '" + item + "'");
    return menu;
}

}  // namespace

std::string kitchenName(int truck) { return std::string(TruckPrefix) + std::to_string(truck); }

const TruckMenu* TruckMenu::Load(int truck) { return Load(kitchenName(truck)); }

const TruckMenu* TruckMenu::Load(const std::string& kitchen) {
    auto& menus = state<AssetCache<std::unique_ptr<TruckMenu>>>();
    const std::string name = "menus/" + kitchen, file = "data/" + name + ".xml";
    // A menu that is neither cached nor among the assets returns null here, before guard, so its
    // absence isn't reported as an error.
    if (!menus.find(file) && !state<AssetSearch>().has(file)) return nullptr;
    const auto read = [&](const std::filesystem::path&) {
        std::unique_ptr<TruckMenu> menu;
        // If readMenu throws, the assignment doesn't happen and menu stays null, which is what the
        // caller of Load then gets.
        guard("the truck's menu", [&] { menu = std::make_unique<TruckMenu>(readMenu(name, truckOf(kitchen))); });
        return menu;
    };
    return menus.get(file, read).get();
}

const ItemMaster* TruckMenu::item(const std::string& ItemID) const {
    auto found = std::ranges::find(items, ItemID, &ItemMaster::ItemID);
    return found == items.end() ? nullptr : &*found;
}

const FoodItem* TruckMenu::dish(const std::string& ItemCode) const {
    auto found = std::ranges::find(dishes, ItemCode, &FoodItem::ItemCode);
    return found == dishes.end() ? nullptr : &*found;
}

const FoodItem* TruckMenu::food(const std::string& ItemCode) const {
    // Dishes are searched first, so a dish wins over a step with the same code.
    if (const FoodItem* found = dish(ItemCode)) return found;
    auto found = std::ranges::find(steps, ItemCode, &FoodItem::ItemCode);
    return found == steps.end() ? nullptr : &*found;
}

// Expects a dish from this menu. The item with the highest level decides: items that need levels
// 1, 4 and 2 give 4. A dish without items gives 1.
int TruckMenu::unlockLevel(const FoodItem& dish) const {
    int level = 1;
    for (const std::string& id : dish.items) level = std::max(level, item(id)->_MinimumLevelRequiredForUpgrade());
    return level;
}

int TruckMenu::price(const FoodItem& dish, const std::map<std::string, int>& upgradeLevels) const {
    int coins = 0;
    for (const std::string& id : dish.items) {
        auto level = upgradeLevels.find(id);
        // An item that isn't in the map is priced at upgrade level 0, so an empty map gives the
        // price without upgrades.
        coins += ItemMaster::at(item(id)->_ItemCost(), level == upgradeLevels.end() ? 0 : level->second);
    }
    return coins;
}

}  // namespace vantorel
