// Requests a truck's tuning, and looks up single values as the file has them. Game rules read LevelConfig and
// ItemMaster instead, which also reject the values that would break a level.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "leveldata/tuning/azure_truck_data.h"

namespace vantorel {

/// A lookup returns nothing where the built-in value stands. This run's download takes precedence over the stored copy.
struct AzureTruckHelper {
    /// Starts the truck's download, unless it was already downloaded in this run.
    static void Raise_OnEventDataUpdate(int truck);
    static bool IsTruckLoaded(int truck);

    static std::optional<int> GetLevelTargetValue(int truck, int level, int subLevel);
    static std::optional<int> GetMainConstraintValue(int truck, int level, int subLevel);

    // For these, 0 means no value.
    static std::optional<int> GetBurnTime(int truck, int level, int subLevel);
    static std::optional<float> GetfirstCustomerSpawnTime(int truck, int level, int subLevel);
    static std::optional<int> GetCustomerWaitTime(int truck, int level, int subLevel);
    static std::optional<float> GetNextCustomerTime(int truck, int level, int subLevel);
    static std::optional<int> GetGems(int truck, int level, int subLevel);

    // These log a text that names no value.
    static std::optional<LevelTarget> GetLevelTarget(int truck, int level, int subLevel);
    static std::optional<MainConstraint> GetMainConstraint(int truck, int level, int subLevel);
    static std::optional<SpecialConstraint> GetSpecialConstraint(int truck, int level, int subLevel);
    static std::optional<bool> GetAutoUpgradeOpen(int truck, int level, int subLevel);
    static std::optional<RecommandedBooster> GetBoosterRecommonded(int truck, int level, int subLevel);

    static std::optional<std::vector<Order>> GetOrders(int truck, int level, int subLevel);
    static const Azure::UpgradeParsedData* GetUpgrade(int truck, const std::string& itemID);
};

}  // namespace vantorel
