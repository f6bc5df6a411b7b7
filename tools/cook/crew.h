// Many cooks at once, each in a game and a process of its own.
#pragma once
#include <optional>
#include <vector>

#include "../levels/career.h"
#include "engine/game.h"
#include "kitchens/cook/shift.h"

using vantorel::CookSkill, vantorel::ShiftReport;

inline constexpr CookSkill GoodCook{.4f, 0}, NormalCook{.75f, .04f}, SlowCook{1.3f, .1f};

struct Task {
    int level, subLevel;
    UpgradeLevels upgrades;
    std::optional<CookSkill> cook;  // none: nobody cooks
    uint64_t seed = 1;
    /// Whose target, constraints and times hold in the place of those in the files.
    std::optional<vantorel::LevelConfig> changed{};
};

/// In the order of the tasks, whoever is ready first.
std::vector<ShiftReport> workAll(const engine::GameOptions&, const std::vector<Task>&);
