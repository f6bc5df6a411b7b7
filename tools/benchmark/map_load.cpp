/*
 * Starts the game again and again in a window and times how long LevelScene takes to appear.
 * runInGame starts one game, lets a MapStopwatch routine drive the scene changes, and returns when
 * that routine quits the game. The results go into vectors owned by the callers, which outlive
 * each game and so collect the times of all rounds. timeMapLoad compares three copies of the
 * assets, while timeArrivals uses the normal ones and also waits for the events.
 */
#include "map_load.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "app/app.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/platform/storage.h"
#include "engine/script/script.h"
#include "ui/arrival/events_generator.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

double wallMs() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Takes a copy, so the caller's order stays. The list must not be empty; with an even count the
// upper of the two middle values is returned, such as the third of four.
double median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

/// A temporary copy of the assets in which the map has more popups, each with its own template and frame colour.
struct AssetsWithPopups {
    fs::path folder;

    AssetsWithPopups(int count, const std::string& element) {
        // mkdtemp replaces the X's inside this string, so folder can be set from it only after the
        // call.
        std::string name = fs::temp_directory_path() / "assets-XXXXXX";
        if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder could be made");
        folder = name;
        fs::copy(gameOptions().assets, folder, fs::copy_options::recursive);
        std::string declarations;
        for (int i = 0; i < count; i++) {
            // The differing colour gives each popup a picture name of its own, so that they can't
            // share one cached picture.
            const std::string id = "Extra" + std::to_string(i), colour = std::to_string(100000 + i);
            fs::copy(folder / "templates/progression/boosters_explained.xml", folder / "templates" / (id + ".xml"));
            declarations += "<" + element + " id='" + id + "' template='" + id +
                            "'><Image picture='panel_popup|F4574A>" + colour + "'/></" + element + ">";
        }
        writeFile(folder / "scenes/additions/extra.xml",
                  "<additions><add to='LevelScene/Popups'>" + declarations + "</add></additions>");
    }
    // The destructor deletes the folder, so a copy would remove it while the other object still
    // uses it.
    AssetsWithPopups(const AssetsWithPopups&) = delete;
    ~AssetsWithPopups() {
        // With an error code remove_all reports failure without throwing, which a destructor must
        // not do.
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
};

struct LoadTimes {
    std::vector<double> first, again;
};

class MapStopwatch : public Component {
    COMPONENT(MapStopwatch)

    /// Times the first load, which rasterises all pictures, and returns to the map, which find them cached.
    Routine timeLoads(LoadTimes& times) {
        constexpr int Returns = 15;
        // The bound is inclusive: 16 loads give one first time and 15 later ones.
        for (int i = 0; i <= Returns; i++) {
            // Leaves the map before the clock starts, so that the next load builds it anew and the
            // way out isn't counted.
            co_await load("Empty");
            const double start = wallMs();
            co_await load("LevelScene");
            (i == 0 ? times.first : times.again).push_back(wallMs() - start);
        }
        // Ends runInWindow, and so lets runInGame return to its caller.
        game().quit();
    }

    // Unlike timeLoads, this counts until the events are initialized and one more frame has
    // passed. Six arrivals give five times.
    Routine timeArrivals(std::vector<double>& times) {
        for (int i = 0; i < 6; i++) {
            co_await load("Empty");
            const double start = wallMs();
            co_await load("LevelScene");
            Sceneloader::instance->showScreen(false);
            co_await until([] { return service<EventsGenerator>().areEventsInitialized(); });
            co_await nextFrame();
            if (i > 0) times.push_back(wallMs() - start);  // the first one rasterises the pictures
        }
        game().quit();
    }

private:
    /// Ends when the scene has been drawn once.
    Routine load(std::string scene) {
        // The request is repeated until load() accepts it. The name is taken by value because the
        // routine still needs it after its first suspension.
        co_await until([&] { return state<Scenes>().load(scene); });
        co_await until([] { return !state<Scenes>().loading(); });
        co_await nextFrame();
    }
};
DEFINE_COMPONENT(MapStopwatch)

void runInGame(GameOptions options, const std::function<void(MapStopwatch&)>& measure) {
    Game game(std::move(options));
    startGame();
    while (game.clock.realTime < 3) playFrame();  // the services start
    // The stopwatch is added to kept() and not to the scene, since its routine has to go on while
    // scenes are replaced.
    measure(world().kept().add("Stopwatch").add<MapStopwatch>());
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
    if (game.errors() > 0) throw std::runtime_error("the game reported errors");
}

}  // namespace

void timeMapLoad(int extraPopups) {
    // A multiple of the six possible orders, so each order is used three times. next_permutation
    // returns to the sorted order after the last one. Each variant ends with 18 first and 270
    // later times.
    constexpr int Rounds = 18;
    struct Variant {
        const char* name;
        AssetsWithPopups assets;
        LoadTimes times{};
    };
    // The unchanged variant also runs from a temporary copy, so all three read their assets from
    // the same kind of place.
    Variant variants[] = {{"as it is", {0, "popup"}},
                          {"with more <popup>s", {extraPopups, "popup"}},
                          {"the same as <object>s", {extraPopups, "object"}}};
    // The variants take turns, so that a change in the machine's load affects all of them. Their order changes
    // too, so that none always follows the same other one.
    int order[] = {0, 1, 2};
    for (int round = 0; round < Rounds; round++, std::ranges::next_permutation(order))
        for (int index : order) {
            Variant& variant = variants[index];
            GameOptions options = gameOptions();
            options.assets = variant.assets.folder;
            // The routine keeps a reference to the times after this callback returns. That works
            // because variants outlives runInGame, which runs the routine to its end.
            runInGame(options, [&](MapStopwatch& stopwatch) { stopwatch.timeLoads(variant.times); });
        }
    for (const Variant& variant : variants)
        std::printf("%-22s first load: best %4.0f ms, median %4.0f ms; later loads: best %5.1f ms, median %5.1f ms\n",
                    variant.name, std::ranges::min(variant.times.first), median(variant.times.first),
                    std::ranges::min(variant.times.again), median(variant.times.again));
}

void timeArrivals() {
    std::vector<double> times;
    // Three games with five counted arrivals each give 15 times, so the median is a measured value
    // with seven on either side.
    for (int round = 0; round < 3; round++) {
        runInGame(gameOptions(), [&](MapStopwatch& stopwatch) {
            SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
            stopwatch.timeArrivals(times);
        });
    }
    std::printf("best %5.0f ms, median %5.0f ms\n", std::ranges::min(times), median(times));
}
