#include "memory.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <stdexcept>

#include "../../tests/support/temp_folder.h"
#include "app/app.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/assets/media.h"
#include "engine/base/thread_pool.h"
#include "engine/draw/screen.h"
#include "engine/loading/scenes.h"
#include "engine/loop/picture_preparation.h"
#include "engine/platform/computer.h"
#include "engine/scene/lazy_object.h"
#include "engine/script/script.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "leveldata/content/pack_cache.h"
#include "progression/start/level_start.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/pop_open_close_anim.h"

using namespace vantorel;

namespace {

constexpr int Rounds = 3;
constexpr double MB = 1e6;

double residentMemory() {
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return double(resident) * 4096 / MB;
}

int countObjects(const Object& top) {
    int count = 1;
    for (const Object* inner : top.children()) count += countObjects(*inner);
    return count;
}

/// Plays without waiting for the clock.
class Tour {
public:
    void play(double seconds) {
        constexpr double Frame = 1. / 20;
        for (double left = seconds; left > 0; left -= Frame) {
            playFrame(Frame);
            draw();
        }
    }

    void visitMap() {
        Sceneloader& loader = *Sceneloader::instance;
        loader.SetCurrentAndTargetScenes(loader.CurrentScene, Sceneloader::LevelScene);
        loader.LoadLevelScene();
        finishLoading();
    }

    void visitLevel(int level) {
        MyDB::SETDATA(DBKeys::LifeStorage, 5);
        if (!PlayLevel({.ThiscurrentLevel = level, .SubLevel = 1})) throw std::runtime_error("no level starts");
        finishLoading();
        play(1);
    }

    void visitPopups() {
        for (LazyObject* lazy : findAll<LazyObject>(true)) {
            const bool opens = std::ranges::any_of(lazy->types(), [](const ComponentType* type) {
                for (; type; type = type->base)
                    if (type == &PopOpenCloseAnim::componentType()) return true;
                return false;
            });
            if (!opens) continue;
            const Ref<LazyObject> declared = lazy;
            lazy->build();
            if (!declared) continue;
            const Ref<PopOpenCloseAnim> popup = declared->object().get<PopOpenCloseAnim>();
            popup->OpenPanel();
            play(.8);
            if (popup) popup->ClosePanel();
            play(.5);
        }
    }

    void print(const char* when) {
        std::printf("%-22s %6.0f MB resident, %6.0f MB in pictures, %6.1f MB on the heap, %6d objects\n", when,
                    residentMemory(), double(screen_.pictureBytes()) / MB, double(heapUse().used) / MB,
                    countObjects(world().scene()) + countObjects(world().kept()));
        std::fflush(stdout);
    }

private:
    void finishLoading() {
        play(1);
        while (Sceneloader::IsScreenShown()) play(.05);
        play(1);
    }

    void draw() {
        const Camera* camera = mainCamera();
        screen_.draw(camera ? camera->background : Camera().background, drawView);
    }

    Screen screen_{Screen::Kind::Window, "benchmark", 2424, 1080, pictures().builtIn(), fonts()};
    PicturePreparation preparation_{screen_};
};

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
    Tour tour;
    state<ScriptCommands>().run("reach " +
                                std::to_string(service<TruckTable>().levels(service<TruckTable>().count()).last));
    tour.play(5);
    tour.visitLevel(1);
    tour.visitMap();
    tour.print("after the first level");
    const auto& trucks = service<TruckTable>();
    for (int round = 1; round <= Rounds; round++) {
        for (int truck = 1; truck <= trucks.count(); truck++) {
            tour.visitLevel(trucks.levels(truck).last);
            tour.visitMap();
        }
        tour.print("all trucks");
        tour.visitPopups();
        tour.visitMap();
        tour.print(("round " + std::to_string(round)).c_str());
    }
    for (const std::string& error : game.errorTexts()) std::fprintf(stderr, "%s\n", error.c_str());
}
