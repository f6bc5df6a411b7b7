// make_levels ASSETS DESIGNS FIRST [LAST]: generates the levels of these trucks from their design tables in the folder
// DESIGNS. With "buildevent" in place of FIRST, it generates the levels of the build-up event. The same tables always
// give the same levels. It writes no levels that are not fair (see tools/cook/fair_rounds.h), and then returns 1.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <stdexcept>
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

/// Returns the least share of its tries that a slow player has to win. The later the truck, the more of its rounds are
/// hard, and the more often one of them would cost a dozen tries in a row.
double fewestWins(int truck) { return truck >= 20 ? 1. / 3 : truck >= 15 ? .25 : .1; }

/// Makes walls easier, because the tuner tries each round too seldom to find them all. Returns false if one remains.
bool softenWalls(const engine::GameOptions& options, const TruckMenu& menu, std::vector<Round>& rounds) {
    constexpr int MostSteps = 8;
    const double wanted = fewestWins(rounds.front().level.TruckNo);
    std::vector<Round*> walls;
    for (Round& round : rounds) walls.push_back(&round);
    walls = findWalls(options, walls, wanted);
    for (int step = 0; step < MostSteps && !walls.empty(); step++) {
        for (Round* wall : walls) soften(wall->level, menu);
        walls = findWalls(options, walls, wanted);
    }
    return walls.empty() || findWalls(options, walls).empty();
}

/// Generates the levels for one design table. Writes their file and returns true if they are fair.
bool generate(const engine::GameOptions& options, const std::string& designs, const std::string& name,
              const std::function<Course()>& open) {
    TruckDesign design;
    const auto [course, drafts] = [&] {
        engine::Game game(options);  // ends before the cooks start their own games
        usePackSources();
        const Course opened = open();
        design = fromData<TruckDesign>(engine::readXmlRecord(designs, name), {.strict = true});
        return std::pair(opened, draftLevels(opened, design));
    }();
    std::vector<Round> rounds = tune(options, course, drafts);
    for (Round& round : rounds) correct(round.level, design.corrections);
    std::printf("\n%s\n", name.c_str());
    const bool hasJokes = !findJokes(rounds).empty();
    if (!softenWalls(options, course.menu, rounds) || hasJokes) {
        std::printf("%s is not written. Add a correction to its design table.\n", name.c_str());
        return false;
    }
    std::string file = "<!-- Generated from tools/levels/" + name + ". Edit that file instead. -->\n<levels>\n";
    for (const Round& round : rounds) file += elementOf(round.level);
    if (!engine::writeFile(options.assets / "data/levels" / name, file + "</levels>\n"))
        throw std::runtime_error(name + " can't be written");
    return true;
}

}  // namespace

int main(int count, char** words) {
    if (count != 4 && count != 5) {
        std::fprintf(stderr, "make_levels ASSETS DESIGNS FIRST [LAST]\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = words[1];
    const std::string designs = words[2], first = words[3];
    if (first == "buildevent") return !generate(options, designs, "buildevent.xml", courseOfBuildUpEvent);
    bool areFair = true;
    for (int truck = std::atoi(first.c_str()); truck <= std::atoi(words[count - 1]); truck++)
        areFair &= generate(options, designs, kitchenName(truck) + ".xml", [truck] { return courseOfTruck(truck); });
    return !areFair;
}
