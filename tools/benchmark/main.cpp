// Times a busy scene drawn by the engine. Run it in the project's folder:
//   build/benchmark WIDTH HEIGHT    prints the mean, median and 99th percentile of the frames, the processor's time for
//                                   one (all in ms), and the ms from START (since 1970) to the first frame
//   build/benchmark level NUMBER    the same for the game itself at 2424 x 1080: four customers at the counter, all
//                                   upgrades, and food in every slot and on every plate
//   build/benchmark hand NUMBER     the same with the pointing hand shown
//   build/benchmark wheel           the same for the spin wheel while it turns
//   build/benchmark lava            the same for the board of the lava quest while its players jump
//   build/benchmark street          the same for the finished street of the build-up event
//   build/benchmark logic           frames a second with nothing drawn: 300 moving objects, each turned by a tween
//   build/benchmark map COUNT       the time that the map takes to load, with and without COUNT more closed popups
//   build/benchmark arrivals        the time until the map's events are set up, also with one for every calendar row
//   build/benchmark busy-map        the frames of the map at level 100, with all events that run
//   build/benchmark sdl WIDTH       the frames of the first scene when SDL draws it without the engine
//   build/benchmark transitions F   the time and the main thread's own time from launch until Play can be tapped, and
//                                   between the map and a level; the first call only stores a save in the folder F
//   build/benchmark memory          the memory after the first level, and after visits to all trucks and popups
//   build/benchmark analytics       the main thread's time for an analytics event
//   build/benchmark merge           the time to merge a cloud save with every truck complete; fails above 50 ms
//   build/benchmark players         the time to load others among 20,000 players, and what a stranger's win costs
//   build/benchmark chat            the frames while a team chat of 2,000 messages opens and scrolls
//   build/benchmark pack MEGABYTES  the frames of the map before and while a pack of this size is installed
#include <SDL.h>

#include <cstdlib>
#include <set>
#include <string>

#include "analytics_event.h"
#include "bare_sdl.h"
#include "busy_map.h"
#include "cloud_merge.h"
#include "engine/draw/screen.h"
#include "engine/draw/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "full_counter.h"
#include "lava_board.h"
#include "long_chat.h"
#include "many_players.h"
#include "map_load.h"
#include "market_street.h"
#include "memory.h"
#include "meter.h"
#include "pack_install.h"
#include "scene.h"
#include "transitions.h"
#include "turning_wheel.h"

using namespace engine;

namespace {

void drawScenes(int width, int height) {
    Meter meter;
    Pictures pictures("tools/benchmark/art");
    Fonts fonts;
    Screen screen(Screen::Kind::Window, "benchmark", width, height, pictures, fonts);

    const Picture& background = pictures.get("background");
    const Picture& particle = pictures.get("particle");
    std::vector<const Picture*> parts, icons;
    for (std::string colour : {"F4574A", "22B8B2", "6CCB2E", "FFC926", "7FE0FF", "8F63F2", "FF7DB0", "F5A83E"}) {
        parts.push_back(&pictures.get("part|F4574A>" + colour));
        icons.push_back(&pictures.get("icon|F4574A>" + colour));
    }
    auto pictureOf = [&](const Sprite& s) -> const Picture& {
        if (s.w == 24) return particle;
        return *(s.v == 0 ? parts : icons)[size_t(s.u) / 128];
    };
    TextStyle style;
    style.size = 28;
    style.colour = {};
    style.align = 0;
    style.verticalAlign = 1;
    const Transform canvas{{.01f, 0}, {0, .01f}, {-12.12f, 5.4f}};

    do {
        for (SDL_Event e; SDL_PollEvent(&e);) {
        }
        screen.draw({}, [&](Painter& painter) {
            painter.picture(background, canvas, {{0, -1080}, {2424, 0}}, 1);
            auto draw = [&](const Sprite& s) {
                Transform transform = canvas * Transform::of({s.x, -s.y}, -s.turn * 57.29578f, {s.scale, s.scale});
                PictureOptions show;
                show.tint.a = s.alpha;
                painter.picture(pictureOf(s), transform, {{-s.px, s.py - s.h}, {s.w - s.px, s.py}}, 1, show);
            };
            auto write = [&](float x, float y, const std::string& words) {
                painter.text(fonts.layout(words, style, {}), canvas, {x, -y});
            };
            scene(meter.time(), draw, write);
        });
    } while (meter.frame());
}

class Mover : public Component {
    COMPONENT(Mover)
    float speed = 0;
    void onUpdate(float seconds) override {
        Vec2& at = object().position;
        at = {std::fmod(at.x + speed * seconds, 2424.f), std::fmod(at.y + speed * seconds, 1080.f)};
    }
};
DEFINE_COMPONENT(Mover)

/// 300 objects that move and 300 tweens that turn them, stepped as fast as possible.
void stepLogic() {
    Game game;
    for (int i = 1; i <= 300; i++) {
        Object& object = world().scene().add("Mover " + std::to_string(i));
        object.position = {float(i), float(i)};
        object.add<Mover>().speed = 10 + float(i);
        turnBy(object, 57.3f, 1 + float(i) / 300).ease(Ease::InOutSine).endless();
    }
    auto begin = std::chrono::steady_clock::now();
    double age = 0;
    int frames = 0;
    for (; age < 5; age = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count(), frames++)
        game.step(1. / 60);
    std::printf("%.0f\n", frames / age);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2 && std::string(argv[1]) == "logic") return stepLogic(), 0;
    const std::string mode = argc > 1 ? argv[1] : "";
    const std::set<std::string> alone{"busy-map", "arrivals", "analytics", "merge", "players",
                                      "wheel",    "lava",     "street",    "chat",  "memory"};
    if (argc != (alone.contains(mode) ? 2 : 3)) return 1;
    SDL_SetHint(SDL_HINT_RENDER_VSYNC, "0");
    try {
        if (mode == "arrivals")
            timeArrivals();
        else if (mode == "sdl")
            timeBareSdl(std::atoi(argv[2]), std::atoi(argv[2]) * 1080 / 2424);
        else if (mode == "busy-map")
            timeBusyMap();
        else if (mode == "analytics")
            timeAnalyticsEvents();
        else if (mode == "merge")
            return timeCloudMerge() ? 0 : 1;
        else if (mode == "players")
            return timeManyPlayers() ? 0 : 1;
        else if (mode == "wheel")
            timeTurningWheel();
        else if (mode == "street")
            timeMarketStreet();
        else if (mode == "chat")
            return timeLongChat() ? 0 : 1;
        else if (mode == "map")
            timeMapLoad(std::atoi(argv[2]));
        else if (mode == "level" || mode == "hand")
            timeFullCounter(std::atoi(argv[2]), mode == "hand");
        else if (mode == "lava")
            timeLavaBoard();
        else if (mode == "memory")
            measureMemory();
        else if (mode == "transitions")
            timeTransitions(argv[2]);
        else if (mode == "pack")
            timePackInstall(std::atoi(argv[2]));
        else
            drawScenes(std::atoi(argv[1]), std::atoi(argv[2]));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Nothing was timed: %s\n", error.what());
        return 1;
    }
}
