/*
 * Compares a tuning file with the levels and the menu of its truck, and throws a DataError at the
 * first value that doesn't fit. checkTuning goes over the file twice. First it parses each row
 * alone and has checkRow test its levels, cells, dishes and items; then it parses the file as a
 * whole to compare the length and smallest value of each upgrade list with the menu's own. The
 * second pass relies on the first, which has refused items that the menu lacks. Around each step,
 * at() puts the place in front of the error.
 */
#include "checks.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "leveldata/truck_menu.h"
#include "leveldata/trucks_level_maintain.h"
#include "leveldata/tuning/azure_truck_data.h"

namespace vantorel {
namespace {

// Both ends of the truck's range are valid. With levels 1 to 10, 10-3 passes, while 11-1 and 10-4
// are refused.
void checkSubLevel(int truck, int level, int subLevel) {
    const auto levels = state<TrucksLevelMaintain>().levels(truck);
    if (level < levels.first || level > levels.last || subLevel < 1 || subLevel > 3)
        throw DataError("the truck has no level " + std::to_string(level) + "-" + std::to_string(subLevel));
}

/// Returns whether the cell has a value.
template <class T>
bool checkCell(const std::optional<std::string>& cell) {
    // A missing, empty or blank cell is simply no value, and gives false. Only text that cellValue
    // can't turn into a T is an error.
    const std::string text(trimmed(cell.value_or("")));
    if (!text.empty() && !cellValue<T>(text)) throw DataError("unknown value '" + text + "'");
    return !text.empty();
}

void checkTarget(int truck, const Azure::Target& row) {
    checkSubLevel(truck, row.GlobleLevel, row.SubLevel);
    // A kind of target is of no use without its number, so the two are checked together. A number
    // without a kind passes.
    if (checkCell<LevelTarget>(row.levelTarget) && row.targetValue == 0)
        throw DataError("levelTarget needs a targetValue");
    if (checkCell<MainConstraint>(row.mainConstraint) && row.constraintValue == 0)
        throw DataError("mainConstraint needs a constraintValue");
    // These cells stand alone, so the results aren't needed: the calls are there for the errors
    // they throw.
    checkCell<SpecialConstraint>(row.SpecialConstraint);
    checkCell<RecommandedBooster>(row.BoosterRecommandation);
    checkCell<DifficultyType>(row.difficulty);
    checkCell<bool>(row.AutoUpgradeOpen);
    checkCell<bool>(row.Key);

    for (const float number : {float(row.targetValue), float(row.constraintValue), float(row.customerWaitTime),
                               row.nextCustomerTime, row.firstCustomerSpawnTime, float(row.BurnTime), float(row.Gems)})
        if (number < 0 && number != -1) throw DataError("a number is negative");  // -1 stands for no value
}

void checkOrder(const TruckMenu& menu, const Order& order) {
    if (order.orderItems.empty()) throw DataError("the order has no dish");
    for (const OrderItem& dish : order.orderItems)
        if (!menu.dish(dish.code())) throw DataError("the menu has no dish '" + dish.code() + "'");
}

/// An empty list is not tuned.
void checkList(const std::string& key, const std::vector<int>& tuned, const std::vector<int>& own, int minimum = 0) {
    // This return also protects the call of min below, which must not get an empty list.
    if (tuned.empty()) return;
    // A tuned list may be longer than the menu's but not shorter: with 3 own rows, 2 tuned ones
    // are refused and 4 pass.
    if (tuned.size() < own.size()) throw DataError(key + " needs " + std::to_string(own.size()) + " rows");
    if (std::ranges::min(tuned) < minimum) throw DataError(key + " is below " + std::to_string(minimum));
}

void checkRow(int truck, const TruckMenu& menu, const Azure::AzureTruckData& row) {
    for (const Azure::Target& target : row.targets) checkTarget(truck, target);
    // The row was parsed alone, so a level in this map has just the order of that row, and front()
    // is it.
    for (const auto& [level, orders] : row.parsedOrderData) {
        checkSubLevel(truck, level.first, level.second);
        checkOrder(menu, orders.front());
    }
    for (const auto& [id, item] : row.parsedUpgradeData)
        if (!menu.item(id)) throw DataError("the menu has no item '" + id + "'");
}

}  // namespace

void at(const std::string& place, const std::function<void()>& check) {
    try {
        check();
    } catch (const DataError& error) {
        // Calls may be nested, and each adds its place in front: "Target: row 3: levelTarget needs
        // a targetValue". Exceptions of other types pass through without a place.
        throw DataError(place + ": " + error.what());
    }
}

void checkTuning(const std::string& name, const Data& file) {
    // Takes what stands between the first character and the underscore: in "T12_TruckData" that is
    // at index 3, so two characters, "12", are read.
    const auto truck = numberIn<int>(name.substr(1, name.find('_') - 1));
    const TruckMenu* menu = truck ? TruckMenu::Load(*truck) : nullptr;
    if (!menu) throw DataError("its name has no truck with a menu");

    // Each row is first parsed alone, so that an error can name it.
    const Data lists = file.isList() ? Data::Map{{"Target", file}} : file.map();
    // A file that is just a list counts as the rows of "Target", so both forms go through the same
    // loop. Rows are counted from 1 in errors.
    for (const auto& [list, rows] : lists.map())
        for (size_t i = 0; i < rows.list().size(); i++)
            at(list + ": row " + std::to_string(i + 1), [&, &key = list, &row = rows.list()[i]] {
                // Wraps the row in a file of its own, with one list that has one row, because
                // AzureTruckData parses whole files.
                checkRow(*truck, *menu, Azure::AzureTruckData(Data::Map{{key, Data::List{row}}}));
            });

    // An item's lists are gathered from several rows, so their length can only be judged when all
    // rows are parsed together.
    const Azure::AzureTruckData tuning(lists);
    // The item is dereferenced without a test, because checkRow has already refused every id that
    // the menu doesn't have.
    for (const auto& [id, item] : tuning.parsedUpgradeData)
        at("ItemData: the rows of " + id, [&tuned = item, &own = *menu->item(id)] {
            checkList("UpgradeCost", tuned.UpgradeCost, own.UpgradeCost);
            checkList("ItemCost", tuned.ItemCost, own.ItemCost);
            checkList("CookTime", tuned.CookTime, own.CookTime);
            checkList("NoOfServing", tuned.numberOfServing, own.numberOfServing, 1);
        });
}

}  // namespace vantorel
