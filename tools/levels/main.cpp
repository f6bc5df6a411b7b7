// make_levels [--quick] [--peaks | --balance] ASSETS DESIGNS FIRST [LAST]: generates the levels of these trucks from
// their design tables in the folder DESIGNS, and prints for each the seconds between taps at which half of the cooks
// win. With --peaks it generates only the peaks. With --balance it only sets the rules anew, and makes the existing
// levels fair. All else stays. With "buildevent" in place of FIRST, it generates the levels of the build-up event.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "engine/assets/scene_file.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"
#include "planner.h"
#include "tuner.h"

using namespace vantorel;

namespace {

std::string elementOf(const LevelConfig& level) {
    const Data::Map all = toData(level).map(), usual = toData(LevelConfig{}).map();
    std::string text = "    <level";
    for (const engine::Field& field : engine::fieldsOf<LevelConfig>().all()) {
        if (field.name == "TruckNo" || field.name == "orders" || all.at(field.name) == usual.at(field.name)) continue;
        text += " " + field.name + "=\"" + all.at(field.name).asText() + "\"";
    }
    text += "\n           orders=\"";
    for (size_t i = 0; i < level.orders.size(); i++) text += (i ? " " : "") + toData(level.orders[i]).asText();
    return text + "\"/>\n";
}

void correct(LevelConfig& level, const std::vector<Correction>& corrections) {
    for (const Correction& correction : corrections) {
        if (correction.level != level.GlobleLevel || correction.subLevel != level.SubLevel) continue;
        if (correction.targetValue) level.targetValue = correction.targetValue;
        level.customerWaitTime = std::max(level.customerWaitTime, correction.customerWaitTime);
        if (correction.BurnTime) level.BurnTime = std::max(level.BurnTime, correction.BurnTime);
    }
}

void print(const TunedLevel& tuned) {
    const LevelConfig& level = tuned.level;
    std::printf("%3d-%d %-13s %-6s %4d  %-9s %3d  patience %2.0f  upgrades %2d  coins %5.0f ", level.GlobleLevel,
                level.SubLevel, nameOf(level.difficulty).c_str(), nameOf(level.levelTarget).c_str(), level.targetValue,
                nameOf(level.mainConstraint).c_str(), level.constraintValue, double(level.customerWaitTime),
                tuned.upgrades, double(tuned.coins));
    if (tuned.intended > 0)
        std::printf(" pace %.2f for %.2f%s", double(tuned.pace), double(tuned.intended), tuned.isTooHard ? "!" : " ");
    std::printf("  %s\n", level.specialConstraint == SpecialConstraint::NO_CONSTRAINT
                              ? ""
                              : nameOf(level.specialConstraint).c_str());
    std::fflush(stdout);
}

/// Generates the levels for one design table, and writes their file.
void generate(const engine::GameOptions& options, const std::string& designs, const std::string& name,
              const Effort& effort, const std::function<Course()>& open) {
    Career career;
    TruckDesign design;
    const auto [course, drafts] = [&] {
        engine::Game game(options);  // ends before the cooks start their own games
        usePackSources();
        const Course opened = open();
        if (opened.truck) career.advanceTo(opened.first);
        design = fromData<TruckDesign>(engine::readXmlRecord(designs, name), {.strict = true});
        std::vector<LevelConfig> levels = draftLevels(opened, design);
        for (LevelConfig& level : levels) {
            if (!effort.onlyBalance && (!effort.onlyPeaks || isPeak(level))) continue;
            const LevelConfig draft = std::exchange(level, *LevelConfig::Load(level.GlobleLevel, level.SubLevel));
            if (effort.onlyPeaks) continue;
            level.specialConstraint = draft.specialConstraint;
            level.initialCustomerSpawns = draft.initialCustomerSpawns;
            level.Booster_Recommandation = draft.Booster_Recommandation;
            if (!asksForCare(level)) level.BurnTime = 0;
        }
        return std::pair(opened, levels);
    }();
    std::string file = "<!-- Generated from tools/levels/" + name + (effort.isQuick ? " by a quick run" : "") +
                       ". Edit that file instead. -->\n<levels>\n";
    for (const TunedLevel& tuned : tune(options, course, drafts, career, effort, print)) {
        LevelConfig level = tuned.level;
        correct(level, design.corrections);
        file += elementOf(level);
    }
    if (!engine::writeFile(options.assets / "data/levels" / name, file + "</levels>\n"))
        throw std::runtime_error(name + " can't be written");
}

}  // namespace

int main(int count, char** words) {
    std::vector<std::string> names(words + 1, words + count);
    const auto takeOption = [&](std::string_view option) { return std::erase(names, option) > 0; };
    Effort effort = takeOption("--quick") ? Effort::quick() : Effort{};
    effort.onlyPeaks = takeOption("--peaks");
    effort.onlyBalance = takeOption("--balance");
    if (names.size() != 3 && names.size() != 4) {
        std::fprintf(stderr, "make_levels [--quick] [--peaks | --balance] ASSETS DESIGNS FIRST [LAST]\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = names[0];
    if (names[2] == "buildevent") return generate(options, names[1], "buildevent.xml", effort, courseOfBuildUpEvent), 0;
    for (int truck = std::atoi(names[2].c_str()); truck <= std::atoi(names.back().c_str()); truck++)
        generate(options, names[1], kitchenName(truck) + ".xml", effort, [truck] { return courseOfTruck(truck); });
}
