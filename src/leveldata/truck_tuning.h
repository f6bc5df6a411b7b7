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
    std::optional<std::vector<Order>> orders;  // ignored unless the truck can cook every order
    std::optional<bool> AutoUpgradeOpen;
    std::optional<RecommandedBooster> Booster_Recommandation;
};

/// Replaces an item's values, except with an empty name, or a list that is too short or has a negative number.
struct ItemTuning {
    std::string ItemName;
    int MinimumLevelRequiredForUpgrade = 0;
    std::vector<int> ItemCost, UpgradeCost, CookTime, numberOfServing;
};

/// The default implementation has no overrides. Null means no override. A returned pointer is valid until the
/// tuning changes, so keep one only while the tuning is frozen.
class TruckTuning {
public:
    virtual ~TruckTuning() = default;
    virtual const LevelTuning* level(int /*truck*/, int /*level*/, int /*subLevel*/) const { return nullptr; }
    virtual const ItemTuning* item(int /*truck*/, const std::string& /*itemID*/) const { return nullptr; }
    /// Keeps all values as they are until `level` is destroyed.
    virtual void freezeFor(const Mortal& /*level*/) {}
};

}  // namespace vantorel
