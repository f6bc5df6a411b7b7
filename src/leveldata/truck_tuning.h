// Values that are published after a release and replace those of the game's own files.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/service.h"
#include "leveldata/level_config.h"

namespace vantorel {

/// What is absent leaves the level's own value.
struct LevelTuning {
    std::optional<LevelTarget> levelTarget;
    std::optional<int> targetValue;
    std::optional<MainConstraint> mainConstraint;
    std::optional<int> constraintValue;
    std::optional<SpecialConstraint> specialConstraint;
    std::optional<int> BurnTime;
    std::optional<float> firstCustomerSpawnTime, customerWaitTime, nextCustomerTime;
    std::optional<int> gemsReward;
    std::optional<std::vector<Order>> orders;  // none without dishes
    std::optional<bool> AutoUpgradeOpen;
    std::optional<RecommandedBooster> Booster_Recommandation;
};

/// Replaces an item's name and unlock level, and those of its lists that aren't empty here.
struct ItemTuning {
    std::string ItemName;
    int MinimumLevelRequiredForUpgrade = 0;
    std::vector<int> ItemCost, UpgradeCost, CookTime, numberOfServing;
};

/// Provided by the tuning's download. What it answers lives as long as the run; null: nothing is known.
class TruckTuning {
public:
    virtual ~TruckTuning() = default;
    virtual const LevelTuning* level(int /*truck*/, int /*level*/, int /*subLevel*/) const { return nullptr; }
    virtual const ItemTuning* item(int /*truck*/, const std::string& /*itemID*/) const { return nullptr; }
};

}  // namespace vantorel
