// Overrides for level and item values, which can be published after a release.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/service.h"
#include "leveldata/level_config.h"

namespace vantorel {

/// An empty field keeps the level's own value.
struct LevelTuning {
    std::optional<LevelTarget> levelTarget;
    std::optional<int> targetValue;
    std::optional<MainConstraint> mainConstraint;
    std::optional<int> constraintValue;
    std::optional<SpecialConstraint> specialConstraint;
    std::optional<int> BurnTime;
    std::optional<float> firstCustomerSpawnTime, customerWaitTime, nextCustomerTime;
    std::optional<int> gemsReward;
    std::optional<std::vector<Order>> orders;  // each order must have at least one dish
    std::optional<bool> AutoUpgradeOpen;
    std::optional<RecommandedBooster> Booster_Recommandation;
};

/// Replaces an item's name and unlock level. Each list replaces the item's list unless it is empty.
struct ItemTuning {
    std::string ItemName;
    int MinimumLevelRequiredForUpgrade = 0;
    std::vector<int> ItemCost, UpgradeCost, CookTime, numberOfServing;
};

/// The default implementation has no overrides. A returned pointer is valid for the whole run; null means no override.
class TruckTuning {
public:
    virtual ~TruckTuning() = default;
    virtual const LevelTuning* level(int /*truck*/, int /*level*/, int /*subLevel*/) const { return nullptr; }
    virtual const ItemTuning* item(int /*truck*/, const std::string& /*itemID*/) const { return nullptr; }
};

}  // namespace vantorel
