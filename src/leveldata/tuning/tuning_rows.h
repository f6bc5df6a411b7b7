// The rows of the tuning files and the level target files, as the content server has them. See docs/tuning.md.
#pragma once
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {
namespace Azure {

/// A missing number reads as 0.
struct Target {
    int Table = 0, GlobleLevel = 0, SubLevel = 0;
    std::optional<std::string> Key, difficulty, levelTarget, mainConstraint, SpecialConstraint;
    int targetValue = 0, constraintValue = 0, customerWaitTime = 0;
    float nextCustomerTime = 0, firstCustomerSpawnTime = 0;
    int BurnTime = 0, Gems = 0;
    std::optional<std::string> AutoUpgradeOpen, BoosterRecommandation;
    RECORD(Target, Table, GlobleLevel, Key, difficulty, levelTarget, mainConstraint, SpecialConstraint, targetValue,
           constraintValue, customerWaitTime, nextCustomerTime, firstCustomerSpawnTime, BurnTime, Gems, AutoUpgradeOpen,
           BoosterRecommandation)
};

/// One customer's order.
struct OrderAzure {
    int GlobleLevel = 0, SubLevel = 0;
    std::string Order_1, Order_2, Order_3;
    RECORD(OrderAzure, GlobleLevel, Order_1, Order_2, Order_3)
};

/// One upgrade level of a kitchen item.
struct ItemDatum {
    std::string Id, ItemName, Type, UpgradeCost, ItemCost, OpenLevel, CookTime, BurnTime, NoOfServing, Taps;
    RECORD(ItemDatum, Id, ItemName, Type, UpgradeCost, ItemCost, OpenLevel, CookTime, BurnTime, NoOfServing, Taps)
};

}  // namespace Azure

/// Reads a list of rows; null is an empty list. Throws DataError.
template <class Row>
std::vector<Row> readRows(const Data& list) {
    std::vector<Row> rows;
    for (const Data& data : list.list()) {
        Row& row = rows.emplace_back(fromData<Row>(data));
        if constexpr (requires { row.SubLevel; }) read(data["Sub Level"], row.SubLevel);  // RECORD can't name this key
    }
    return rows;
}

/// Maps a cell to the enumeration member of that exact name, or "true" and "false" to a bool.
template <class T>
std::optional<T> cellValue(std::string_view text) {
    if constexpr (std::is_same_v<T, bool>)
        return text == "true" || text == "false" ? std::optional(text == "true") : std::nullopt;
    else
        return enumOf<T>(text);
}

}  // namespace vantorel
