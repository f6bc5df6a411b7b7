// vantorel [--size WIDTHxHEIGHT]              the game in a window
// vantorel --play FILE|- [--size ...]         the game off screen, played by a script
#include <cstdio>
#include <filesystem>

#include "app/app.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "engine/loop/window.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "playtest/play.h"
#include "ui/outside_pages.h"

using namespace engine;

namespace {
struct Browser : vantorel::OutsidePages {
    void open(const std::string& address) override { openPage(address); }
};
}  // namespace

int main(int count, char** words) {
    PlayArguments play;
    for (int i = 1; i < count; i += 2) {
        std::string name = words[i], value = i + 1 < count ? words[i + 1] : "";
        if (value.empty() || !play.take(name, value)) {
            std::fprintf(stderr, "Not understood: %s %s\nvantorel [--size WIDTHxHEIGHT] [--play FILE|-]\n",
                         name.c_str(), value.c_str());
            return 2;
        }
    }
    try {
        if (!play.script.empty()) return playScript(play);
        GameOptions options = gameOptions();
        options.data = Folders::ofUser("vantorel").data;
        options.silent = false;
        options.date = Date::now();
        options.seed = uint64_t(options.date.ticks);
        Game game(options);
        vantorel::platform() = vantorel::Platform::ofUser();
        vantorel::provide<vantorel::OutsidePages>(std::make_unique<Browser>());
        startGame();
        world().kept().add<vantorel::InternetStateChangeWatcher>();
        runInWindow("Vantorel", play.width, play.height);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Vantorel can't run: %s\n", error.what());
        return 1;
    }
}
