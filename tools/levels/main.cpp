// make_levels [--quick] ASSETS DESIGNS FIRST [LAST]: generates the levels of these trucks from their design tables in
// the folder DESIGNS, and prints how many good, normal and slow cooks win each.
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string_view>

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
        if (correction.customerWaitTime > 0) level.customerWaitTime = correction.customerWaitTime;
        if (correction.BurnTime) level.BurnTime = correction.BurnTime;
    }
}

void print(const TunedLevel& tuned) {
    const LevelConfig& level = tuned.level;
    std::printf("%3d-%d %-13s %-6s %4d  %-9s %3d  patience %2.0f  upgrades %2d  coins %5.0f ", level.GlobleLevel,
                level.SubLevel, nameOf(level.difficulty).c_str(), nameOf(level.levelTarget).c_str(), level.targetValue,
                nameOf(level.mainConstraint).c_str(), level.constraintValue, double(level.customerWaitTime),
                tuned.upgrades, double(tuned.coins));
    for (float wins : tuned.wins) std::printf(" %3.0f%%", double(100 * wins));
    std::printf("  %s\n", level.specialConstraint == SpecialConstraint::NO_CONSTRAINT
                              ? ""
                              : nameOf(level.specialConstraint).c_str());
}

}  // namespace

int main(int count, char** words) {
    const bool isQuick = count > 1 && std::string_view(words[1]) == "--quick";
    if (isQuick) count--, words++;
    if (count != 4 && count != 5) {
        std::fprintf(stderr, "make_levels [--quick] ASSETS DESIGNS FIRST [LAST]\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = words[1];
    for (int truck = std::atoi(words[3]); truck <= std::atoi(words[count - 1]); truck++) {
        Career career;
        std::string name = "truck_" + std::to_string(truck) + ".xml";
        TruckDesign design;
        const auto [menu, drafts] = [&] {
            engine::Game game(options);  // ends before the cooks start their own games
            usePackSources();
            if (!TruckMenu::Load(truck)) throw std::runtime_error("truck " + std::to_string(truck) + " has no menu");
            career.advanceTo(engine::state<TrucksLevelMaintain>().CurrentTruckStart(truck) + 1);
            design = fromData<TruckDesign>(engine::readXmlRecord(words[2], name), {.strict = true});
            return std::pair(*TruckMenu::Load(truck), draftTruck(truck, design));
        }();
        std::string file = "<!-- Generated from tools/levels/" + name + (isQuick ? " by a quick run" : "") +
                           ". Edit that file instead. -->\n<levels>\n";
        for (const TunedLevel& tuned : tune(options, menu, drafts, career, isQuick ? Effort::quick() : Effort{})) {
            print(tuned);
            LevelConfig level = tuned.level;
            correct(level, design.corrections);
            file += elementOf(level);
        }
        if (!engine::writeFile(options.assets / "data/levels" / name, file + "</levels>\n"))
            throw std::runtime_error(name + " can't be written");
        std::fflush(stdout);
    }
}
