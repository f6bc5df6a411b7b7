// Many cooks at once, each in a game and a process of its own.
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

/// Some people of one kind, evenly spread from the best of them to the worst. So of a level that suits half of them,
/// half are won.
struct Crew {
    const char* name;
    int size;
    CookSkill best, worst;
    CookSkill member(int) const;
};

/// A slow cook takes more than a second to find the next thing to tap, and every 20th tap goes astray.
inline constexpr std::array<Crew, 3> Crews{{{"good", 4, {.35f, 0}, {.45f, .01f}},
                                            {"normal", 10, {.6f, .02f}, {1, .04f}},
                                            {"slow", 16, {1, .04f}, {1.5f, .08f}}}};

enum : size_t { Good, Normal, Slow };  // their places in Crews

struct Task {
    int level, subLevel;
    UpgradeLevels upgrades;
    std::optional<CookSkill> cook;  // none: nobody cooks
    uint64_t seed = 1;
    std::optional<vantorel::LevelConfig> draft{};  // in place of the level that the file has
};

/// In the order of the tasks, whoever is ready first.
std::vector<ShiftReport> workAll(const engine::GameOptions&, const std::vector<Task>&);

/// `value` is a member of the report, or a function of it.
double meanOf(std::span<const ShiftReport> shifts, auto value) {
    double sum = 0;
    for (const ShiftReport& shift : shifts) sum += double(std::invoke(value, shift));
    return sum / double(shifts.size());
}
