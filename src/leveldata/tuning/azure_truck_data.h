// The parsed tuning file of one truck.
#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "leveldata/item_master.h"
#include "leveldata/truck_tuning.h"
#include "leveldata/tuning/tuning_rows.h"

namespace vantorel::Azure {

struct UpgradeParsedData : ItemTuning {
    std::string ItemID;
    std::vector<int> BurnTime;
    int TAPS = 0;
    UpgradeType type = UpgradeType::ITEM;
};

struct AzureTruckData {
    /// Throws DataError if any row is malformed.
    explicit AzureTruckData(const Data& truckMainRoot);

    std::vector<Target> targets;
    std::map<std::pair<int, int>, std::vector<Order>> parsedOrderData;  // by level and sub-level
    std::map<std::string, UpgradeParsedData> parsedUpgradeData;         // by ItemID

    const Target* target(int level, int subLevel) const;  // the first such row, or null

private:
    void ParseOrder(const OrderAzure&);
    void ParseUpgradeData(const ItemDatum&);
};

}  // namespace vantorel::Azure
