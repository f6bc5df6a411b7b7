/*
 * Times the start, the way from the title to the map, and two round trips between map and level. A
 * folder without a save is only prepared: the game reaches the level and returns without
 * measuring. Otherwise TransitionStopwatch presses the buttons' code itself and takes the
 * appearance and disappearance of the loading screen as the bounds of a change. Each print also
 * restarts its clocks, so the steps follow one another without gaps unless begin() is called.
 */
#include "transitions.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <stdexcept>
#include <thread>

#include "app/app.h"
#include "app/boot/main_scene.h"
#include "core/store/sprefs.h"
#include "engine/loop/window.h"
#include "engine/script/script.h"
#include "progression/start/level_start.h"
#include "ui/loading/scene_loader.h"
#include "ui/preference_keys.h"

using namespace vantorel;

namespace {

constexpr int Level = 100;

// Uses the system clock because the START variable is compared with it, and a steady clock's zero
// point may differ between processes.
double since1970() {
    return std::chrono::duration<double, std::milli>(std::chrono::system_clock::now().time_since_epoch()).count();
}

double threadTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

class TransitionStopwatch : public Component {
    COMPONENT(TransitionStopwatch)

    Routine measure() {
        // The title counts as ready when its button is active and has grown to almost full size.
        co_await until([] {
            const auto* title = world().scene().getInChildren<MainScene>();
            return title && title->startButton->activeInTree() && title->startButton->scale.x > .99f;
        });
        print("start until Play");
        world().scene().getInChildren<MainScene>()->PlayButtonClicked();
        co_await screenChanges();
        print("Play to map");
        for (int i = 0; i < 2; i++) {
            co_await realSeconds(1.5);
            // Restarts the clocks so that the pause before the step isn't counted.
            begin();
            if (!PlayLevel({.ThiscurrentLevel = Level, .SubLevel = 1})) throw std::runtime_error("no level starts");
            co_await screenChanges();
            print("map to level");
            co_await realSeconds(1.5);
            begin();
            Sceneloader::instance->SetCurrentAndTargetScenes(Sceneloader::GameplayScene, Sceneloader::LevelScene);
            Sceneloader::instance->LoadLevelScene();
            co_await screenChanges();
            print("level to map");
        }
        game().quit();
    }

    // Holds the game to 60 frames a second by sleeping until the next deadline. After a frame of
    // 50 ms the deadline has already passed, so it moves to now, and the lost frames aren't made
    // up by a burst of short ones.
    void onUpdate(float) override {
        std::this_thread::sleep_until(nextFrame_);
        nextFrame_ = std::max(nextFrame_ + std::chrono::microseconds(16'667), std::chrono::steady_clock::now());
    }

private:
    void begin() { started_ = since1970(), cpu_ = threadTime(); }

    // Prints the elapsed time and then the main thread's processor time. The sleep in onUpdate
    // counts in the first but not in the second.
    void print(const char* step) {
        std::printf("%s: %.0f: %.0f\n", step, since1970() - started_, threadTime() - cpu_);
        begin();
    }

    Routine screenChanges() {
        // The screen has to be seen first: before a change begins it is hidden, and waiting for
        // that alone would end at once.
        co_await until([] { return Sceneloader::isScreenShown(); });
        co_await until([] { return !Sceneloader::isScreenShown(); });
    }

    // START holds the launch time in ms since 1970, so that the first step can include the time
    // before this object exists. For the same reason cpu_ begins at 0, which covers the thread's
    // whole life so far.
    double started_ = std::getenv("START") ? std::atof(std::getenv("START")) : since1970(), cpu_ = 0;
    std::chrono::steady_clock::time_point nextFrame_ = std::chrono::steady_clock::now();
};
DEFINE_COMPONENT(TransitionStopwatch)

}  // namespace

void timeTransitions(const std::filesystem::path& folder) {
    GameOptions options = gameOptions();
    options.data = folder;
    options.silent = false;
    // Checked before the game is created, since the game may write into this folder.
    const bool isNew = !std::filesystem::exists(folder / "save");
    Game game(options);
    startGame();
    if (isNew) {
        playFrame();
        state<ScriptCommands>().run("reach " + std::to_string(Level));
        SPrefs::SetInt(PreferenceKeys::FirstMulti, 1);  // the language is chosen
        playFrame();
        return;
    }
    world().kept().add("Stopwatch").add<TransitionStopwatch>().measure();
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
    if (game.errors() > 0) throw std::runtime_error("the game reported errors: " + game.lastError());
}
