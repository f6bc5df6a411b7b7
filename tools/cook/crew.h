// Runs many cooks in parallel: in one process for each processor, or in as many as the variable JOBS says.
#pragma once
#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "career.h"
#include "engine/scene/game.h"
#include "playtest/shift.h"

using vantorel::CookSkill, vantorel::ShiftReport;

/// A group of cooks whose skills are spread evenly from `best` to `worst`. Its win rate therefore measures how many
/// players of that kind a level suits.
struct Crew {
    const char* name;
    int size;
    CookSkill best, worst;
    CookSkill member(int) const;
};

/// A slow cook takes more than a second between taps, and about one tap in 20 is wrong.
inline constexpr std::array<Crew, 3> Crews{{{"good", 4, {.35f, 0}, {.45f, .01f}},
                                            {"normal", 10, {.6f, .02f}, {1, .04f}},
                                            {"slow", 16, {1, .04f}, {1.5f, .08f}}}};

enum : size_t { Good, Normal, Slow };  // indices into Crews

struct Task {
    int level, subLevel;
    UpgradeLevels upgrades;
    std::optional<CookSkill> cook;  // if empty, the level runs without a player
    uint64_t seed = 1;
    std::optional<vantorel::LevelConfig> draft{};  // replaces the level from the data file
};

/// Plays all tasks, and returns their reports in the order of the tasks. Upgrades stay bought, so no task may have
/// fewer of them than an earlier one of its truck.
std::vector<ShiftReport> workAll(const engine::GameOptions&, const std::vector<Task>&);

/// Returns the mean of `value`, which is a member of ShiftReport or a function that takes one.
double meanOf(std::span<const ShiftReport> shifts, auto value) {
    double sum = 0;
    for (const ShiftReport& shift : shifts) sum += double(std::invoke(value, shift));
    return sum / double(shifts.size());
}
