// cook ASSETS [FIRST LAST]: lets three cooks work every part of these levels and prints how they did. Their kitchens
// have the upgrades that a player could have bought by then.
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "crew.h"
#include "leveldata/trucks_level_maintain.h"

using namespace vantorel;

namespace {

constexpr int Shifts = 4, SubLevels = 3;

/// Of each part: those of the good cook, the normal one, the slow one, and one in which nobody cooks.
std::vector<Task> tasksFor(const engine::GameOptions& options, int first, int last) {
    engine::Game game(options);
    const auto& trucks = engine::state<TrucksLevelMaintain>();
    std::vector<Task> tasks;
    Career career;
    for (int level = 1, truck = 0; level <= last; level++) {
        int its = trucks.GetCurrentTruckByTruckLevel(level);
        const TruckMenu* menu = TruckMenu::Load(its);
        if (!menu) break;
        if (std::exchange(truck, its) != its) career.owned.clear();
        for (int part = 1; part <= SubLevels; part++) {
            career.buyUpgrades(*menu, level);
            if (const LevelConfig* config = LevelConfig::Load(level, part)) career.coins += payOf(*config);
            if (level < first) continue;
            for (const CookSkill& cook : {GoodCook, NormalCook, SlowCook})
                for (int shift = 1; shift <= Shifts; shift++)
                    tasks.push_back({level, part, career.owned, cook, uint64_t(shift)});
            tasks.push_back({level, part, career.owned, std::nullopt});
        }
    }
    return tasks;
}

double meanOf(const ShiftReport* shifts, auto value) {
    double sum = 0;
    for (int i = 0; i < Shifts; i++) sum += double(value(shifts[i]));
    return sum / Shifts;
}

void print(const Task& task, const ShiftReport* shifts) {
    auto wins = [](const ShiftReport& shift) { return 100 * shift.won; };
    const ShiftReport* normal = shifts + Shifts;
    std::printf(
        "%4d-%d %6d %6.0f %7.0f%% %5.0f%% %5.0f%% %6.0f%% %6.1f %6.1f %5.0f s%s\n", task.level, task.subLevel,
        normal->target, meanOf(normal, [](auto& shift) { return shift.achieved; }), meanOf(shifts, wins),
        meanOf(normal, wins), meanOf(normal + Shifts, wins),
        meanOf(normal, [](auto& shift) { return 100 * shift.idle / shift.seconds; }),
        meanOf(normal, [](auto& shift) { return shift.burnt; }), meanOf(normal, [](auto& shift) { return shift.lost; }),
        meanOf(normal, [](auto& shift) { return shift.seconds; }), shifts[3 * Shifts].won ? "  won by nobody" : "");
}

}  // namespace

int main(int count, char** words) {
    if (count != 2 && count != 4) {
        std::fprintf(stderr, "cook ASSETS [FIRST LAST]\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = words[1];
    const std::vector<Task> tasks =
        count == 4 ? tasksFor(options, std::atoi(words[2]), std::atoi(words[3])) : tasksFor(options, 1, 1000);
    const std::vector<ShiftReport> reports = workAll(options, tasks);
    std::printf(" level target earned    good normal   slow   idle  burnt   lost  takes\n");
    for (size_t i = 0; i < tasks.size(); i += 3 * Shifts + 1) print(tasks[i], &reports[i]);
}
