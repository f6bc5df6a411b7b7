/*
 * Turns the Target, Order and ItemData rows of a truck's data into lookups. Targets stay as rows
 * and are searched on demand, orders are grouped by level and sublevel, and an item's rows are
 * merged into one record by Id. Text that should be a number but isn't one raises an error, while
 * a blank cell counts as no value.
 */
#include "leveldata/tuning/azure_truck_data.h"

#include <algorithm>

namespace vantorel::Azure {
namespace {

/// Returns nothing for a blank cell.
std::optional<int> numberInCell(const std::string& cell) {
    const std::string_view text = trimmed(cell);
    if (text.empty()) return {};
    if (const auto number = numberIn<int>(text)) return number;
    throwWrongType(cell, "a whole number");
}

// A blank cell adds nothing, so an index in the list counts filled cells, not rows: "10", "" and
// "20" give 10 and 20.
void append(std::vector<int>& list, const std::string& cell) {
    if (const auto number = numberInCell(cell)) list.push_back(*number);
}

}  // namespace

AzureTruckData::AzureTruckData(const Data& truckMainRoot) : targets(readRows<Target>(truckMainRoot["Target"])) {
    if (!truckMainRoot.isMap()) throwWrongType(truckMainRoot, "an object");
    for (const auto& row : readRows<OrderAzure>(truckMainRoot["Order"])) ParseOrder(row);
    for (const auto& row : readRows<ItemDatum>(truckMainRoot["ItemData"])) ParseUpgradeData(row);
}

const Target* AzureTruckData::target(int level, int subLevel) const {
    const auto found = std::ranges::find_if(
        targets, [&](const Target& row) { return row.GlobleLevel == level && row.SubLevel == subLevel; });
    // If two rows have the same level and sublevel, the first one wins.
    return found == targets.end() ? nullptr : &*found;
}

void AzureTruckData::ParseOrder(const OrderAzure& row) {
    // Rows with the same level and sublevel add further orders in row order. The order is added
    // before its codes are read, so a row with three blank codes still adds an empty one.
    Order& order = parsedOrderData[{row.GlobleLevel, row.SubLevel}].emplace_back();
    for (const std::string_view code : {trimmed(row.Order_1), trimmed(row.Order_2), trimmed(row.Order_3)})
        if (!code.empty()) order.orderItems.emplace_back(std::string(code));
}

void AzureTruckData::ParseUpgradeData(const ItemDatum& row) {
    // The first row of an Id sets the single values, and later rows only extend the lists. Row
    // order therefore decides both the name and the order of the costs and times.
    const auto [entry, isFirstRow] = parsedUpgradeData.try_emplace(row.Id);
    UpgradeParsedData& item = entry->second;
    if (isFirstRow) {
        item.ItemID = row.Id;
        item.ItemName = row.ItemName;
        item.MinimumLevelRequiredForUpgrade = numberInCell(row.OpenLevel).value_or(0);
        item.TAPS = numberInCell(row.Taps).value_or(0);
        item.type = cellValue<UpgradeType>(trimmed(row.Type)).value_or(UpgradeType::ITEM);
    }
    append(item.ItemCost, row.ItemCost);
    append(item.UpgradeCost, row.UpgradeCost);
    append(item.CookTime, row.CookTime);
    append(item.BurnTime, row.BurnTime);
    append(item.numberOfServing, row.NoOfServing);
}

}  // namespace vantorel::Azure
