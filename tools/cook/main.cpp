// cook ASSETS [FIRST LAST]: lets good, normal and slow cooks play every sub-level of these levels, and prints how many
// of them win. Their kitchens have the upgrades that a player could have bought by then.
#include <cstdio>
#include <cstdlib>

#include "core/progress/game_data_save.h"
#include "crew.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"

using namespace vantorel;

namespace {

/// Returns the tasks for each sub-level: one for each cook of each crew, and one without a cook.
std::vector<Task> tasksFor(const engine::GameOptions& options, int first, int last) {
    engine::Game game(options);
    usePackSources();
    std::vector<Task> tasks;
    Career career;
    career.advanceTo(first);
    for (int level = first; level <= last; level++) {
        const std::vector<LevelConfig> subLevels = subLevelsOf(level);
        const TruckMenu* menu = subLevels.empty() ? nullptr : TruckMenu::Load(subLevels[0].kitchenToOpen());
        if (!menu) continue;
        if (subLevels[0].TruckNo) career.prepare(*menu, level);
        for (const LevelConfig& subLevel : subLevels) {
            for (const Crew& crew : Crews)
                for (int i = 0; i < crew.size; i++)
                    tasks.push_back({level, subLevel.SubLevel, career.owned, crew.member(i), uint64_t(i + 1)});
            tasks.push_back({level, subLevel.SubLevel, career.owned, std::nullopt});
        }
        career.win(subLevels);
    }
    return tasks;
}

/// The result of one level, or of several together.
struct Result {
    std::array<double, Crews.size()> wins{};
    double idle = 0, nobody = 0;  // the normal cooks' idle share; the wins without a cook
    int levels = 0;

    void add(const Result& more) {
        for (size_t i = 0; i < wins.size(); i++) wins[i] += more.wins[i];
        idle += more.idle, nobody += more.nobody, levels += more.levels;
    }
    void print() const {
        for (double rate : wins) std::printf(" %6.0f%%", rate / levels);
        std::printf(" %6.0f%% %6.0f%%", nobody / levels, idle / levels);
    }
};

Result print(const Task& task, const ShiftReport* shifts) {
    Result result{.levels = 1};
    std::span<const ShiftReport> normal;
    for (size_t i = 0; i < Crews.size(); i++) {
        const std::span crew(shifts, size_t(Crews[i].size));
        result.wins[i] = meanOf(crew, [](auto& shift) { return 100 * shift.won; });
        if (i == Normal) normal = crew;
        shifts += crew.size();
    }
    result.idle = meanOf(normal, [](auto& shift) { return 100 * shift.idle / shift.seconds; });
    result.nobody = 100 * shifts->won;
    std::printf("%5d-%d", task.level, task.subLevel);
    result.print();
    std::printf(" %6d %6.0f %6.1f %6.1f %5.0f s\n", normal[0].target, meanOf(normal, &ShiftReport::achieved),
                meanOf(normal, &ShiftReport::burnt), meanOf(normal, &ShiftReport::lost),
                meanOf(normal, &ShiftReport::seconds));
    return result;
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

    size_t shifts = 1;
    for (const Crew& crew : Crews) shifts += size_t(crew.size);
    std::map<int, Result> tens;
    std::printf(
        "            won by                          normal cooks:\n"
        "  level    good  normal    slow  nobody    idle target earned  burnt   lost  takes\n");
    for (size_t i = 0; i < tasks.size(); i += shifts) tens[(tasks[i].level - 1) / 10].add(print(tasks[i], &reports[i]));
    for (const auto& [ten, result] : tens) {
        std::printf("to %4d", 10 * (ten + 1));
        result.print();
        std::printf("\n");
    }
}
