// make_levels ASSETS INTENTIONS: writes the levels of every truck that has intentions, and prints them with
// how many good, normal and slow cooks win.
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/game.h"
#include "engine/scene_file.h"
#include "planner.h"
#include "tuner.h"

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

void write(const std::filesystem::path& folder, const std::string& name, const std::vector<LevelConfig>& levels) {
    std::ofstream file(folder / name);
    file << "<!-- Written by tools/levels from its " << name << ": change that one. -->\n<levels>\n";
    for (const LevelConfig& level : levels) write(file, level);
    file << "</levels>\n";
    if (!file.flush()) throw std::runtime_error(name + " can't be written");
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
    if (count != 3) {
        std::fprintf(stderr, "make_levels ASSETS INTENTIONS\n");
        return 2;
    }
    engine::GameOptions options;
    options.assets = words[1];
    Career career;
    for (int truck = 1;; truck++) {
        std::string name = "truck_" + std::to_string(truck) + ".xml";
        if (!std::filesystem::exists(std::filesystem::path(words[2]) / name)) break;
        const auto [menu, drafts] = [&] {
            engine::Game game(options);  // the cooks' games follow it
            auto intentions = fromData<Intentions>(engine::readXmlRecord(words[2], name), {.strict = true});
            return std::pair(*TruckMenu::Load(truck), draftTruck(truck, intentions));
        }();
        write(options.assets / "data/levels", name, drafts);
        std::vector<LevelConfig> levels;
        for (const TunedLevel& tuned : tune(options, menu, drafts, career)) {
            print(tuned);
            levels.push_back(tuned.level);
        }
        write(options.assets / "data/levels", name, levels);
        std::fflush(stdout);
    }
}
