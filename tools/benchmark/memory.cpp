/*
 * Plays through levels, trucks and popups with a Tour and prints the memory at fixed points. The
 * first line is the baseline, and the rounds then repeat the same visits. Growth from one round to
 * the next shows memory that stays in use, while growth in the first round can also be caches
 * filling.
 */
#include "memory.h"

#include <cstdio>
#include <fstream>

#include "../../tests/support/temp_folder.h"
#include "../../tests/support/tour.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "engine/platform/computer.h"
#include "engine/script/script.h"
#include "leveldata/content/pack_cache.h"

using namespace vantorel;

namespace {

constexpr int Rounds = 3;
constexpr double MB = 1e6;

double residentMemory() {
    // The second number in statm counts resident pages, taken here as 4096 bytes: 25,000 pages are
    // 102.4 MB. If the file can't be read, the result is 0.
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return double(resident) * 4096 / MB;
}

void print(const Tour& tour, const std::string& when) {
    const Tour::Count count = tour.count();
    std::printf("%-22s %6.0f MB resident, %6.0f MB in pictures, %6.1f MB on the heap, %6d objects, %4d routines\n",
                when.c_str(), residentMemory(), double(count.pictureBytes) / MB, double(heapUse().used) / MB,
                count.objects, count.routines);
    // Shows each line at once even when the output goes to a pipe, as a round takes long.
    std::fflush(stdout);
}

}  // namespace

void measureMemory() {
    const TempFolder folder;
    GameOptions options = gameOptions();
    options.data = folder.path;
    options.date = Date::of(2026, 12, 26, 10);
    Game game(options);
    startGame();
    playFrame();
    usePackSources();
    Tour tour(Screen::Kind::Window, 2424, 1080);
    // Reaches the last level of the last truck, so that the loops below can visit the trucks'
    // levels.
    state<ScriptCommands>().run("reach " +
                                std::to_string(service<TruckTable>().levels(service<TruckTable>().count()).last));
    tour.play(5);
    tour.visitLevel(1);
    tour.visitMap();
    print(tour, "after the first level");
    const auto& trucks = service<TruckTable>();
    for (int round = 1; round <= Rounds; round++) {
        // Trucks are numbered from 1. Returning to the map after each level makes every print
        // describe the same screen.
        for (int truck = 1; truck <= trucks.count(); truck++) {
            tour.visitLevel(trucks.levels(truck).last);
            tour.visitMap();
        }
        print(tour, "all trucks");
        tour.visitPopups();
        tour.visitMap();
        print(tour, "round " + std::to_string(round));
    }
    for (const std::string& error : game.errorTexts()) std::fprintf(stderr, "%s\n", error.c_str());
}
