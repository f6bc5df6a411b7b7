// make_levels ASSETS INTENTIONS: writes the levels of every truck that has intentions, and prints what cooks earn in
// them.
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/game.h"
#include "engine/scene_file.h"
#include "planner.h"

using namespace vantorel;

namespace {

void write(std::ofstream& file, const LevelConfig& level) {
    const Data::Map all = toData(level).map(), usual = toData(LevelConfig{}).map();
    file << "    <level";
    for (const engine::Field& field : engine::fieldsOf<LevelConfig>().all()) {
        if (field.name == "TruckNo" || field.name == "orders" || all.at(field.name) == usual.at(field.name)) continue;
        file << ' ' << field.name << "=\"" << all.at(field.name).asText() << '"';
    }
    file << "\n           orders=\"";
    for (size_t i = 0; i < level.orders.size(); i++) file << (i ? " " : "") << toData(level.orders[i]).asText();
    file << "\"/>\n";
}

void print(const PlannedLevel& plan) {
    const LevelConfig& level = plan.level;
    auto earns = [&](const Earnings& earned) { return double(earned.of(level.levelTarget)); };
    std::printf(
        "%3d-%d %-13s %-6s %4d  %5.0f %5.0f %5.0f  %-9s %3d  lost %.1f %.1f  patience %2.0f  upgrades %2d  coins %5.0f "
        " %s\n",
        level.GlobleLevel, level.SubLevel, nameOf(level.difficulty).c_str(), nameOf(level.levelTarget).c_str(),
        level.targetValue, earns(plan.slow), earns(plan.normal), earns(plan.good), nameOf(level.mainConstraint).c_str(),
        level.constraintValue, double(plan.slow.lost), double(plan.normal.lost), double(level.customerWaitTime),
        plan.upgrades, double(plan.coins),
        level.specialConstraint == SpecialConstraint::NO_CONSTRAINT ? "" : nameOf(level.specialConstraint).c_str());
}

}  // namespace

int main(int count, char** words) {
    if (count != 3) {
        std::fprintf(stderr, "make_levels ASSETS INTENTIONS\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = words[1];
    engine::Game game(options);
    Wallet wallet;
    std::printf("level                       target   slow normal good\n");
    for (int truck = 1;; truck++) {
        std::string name = "truck_" + std::to_string(truck) + ".xml";
        if (!std::filesystem::exists(std::filesystem::path(words[2]) / name)) break;
        auto intentions = fromData<Intentions>(engine::readXmlRecord(words[2], name), {.strict = true});
        std::ofstream file(options.assets / "data/levels" / name);
        file << "<!-- Written by tools/levels from its " << name << ": change that one. -->\n<levels>\n";
        for (const PlannedLevel& plan : planTruck(truck, intentions, wallet)) {
            write(file, plan.level);
            print(plan);
        }
        file << "</levels>\n";
        if (!file.flush()) {
            std::fprintf(stderr, "%s can't be written\n", name.c_str());
            return 1;
        }
    }
}
