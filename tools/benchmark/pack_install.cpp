/*
 * Builds a pack of random files, serves it to the game from a local folder, and times the map's
 * frames while the pack is downloaded twice. The pack must exist and ContentBase must point to it
 * before the game starts. timeDownloads runs as a routine inside runInWindow, reports through a
 * flag, and quits the game when it has finished.
 */
#include "pack_install.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <functional>
#include <random>
#include <stdexcept>
#include <string>
#include <vector>

#include "../../tests/support/temp_folder.h"
#include "app/app.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/platform/storage.h"
#include "engine/script/script.h"
#include "leveldata/content/pack_cache.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

/// Fills FOLDER/content with one pack of random files, which keep their size in the archive.
void makePack(const fs::path& folder, int megabytes) {
    constexpr int FilesPerMegabyte = 10;
    // The fixed seed gives the same files in every run, so that results can be compared.
    std::mt19937 random(1);
    // Each file has 100,000 bytes, so 5 megabytes become 50 files.
    std::string bytes(1'000'000 / FilesPerMegabyte, '\0');
    for (int i = 0; i < megabytes * FilesPerMegabyte; i++) {
        for (char& byte : bytes) byte = char(random());
        writeFile(folder / "sources/packs/pack/data" / std::to_string(i), bytes);
    }
    std::string command = buildFolder() / "tools/make_content";
    for (const char* argument : {"sources", "content", "stamps"}) command += " '" + (folder / argument).string() + "'";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("the pack could not be made");
}

// CLOCK_THREAD_CPUTIME_ID counts the calling thread alone, so both readings of a pair must come
// from the same thread.
double nowMs(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

/// Times frames until one second after the condition holds, because a download cleans up after its end. The main
/// thread's processor time shows what the game itself costs when the machine is busy.
Routine timeFrames(const char* name, std::function<bool()> isOver) {
    std::vector<double> frames, work;
    // Time is added only for frames after which the condition holds. At 16.7 ms a frame, about 60
    // more follow the end. The first frame is always taken, so the lists are never empty below.
    for (double after = 0; after < 1000; after += isOver() ? frames.back() : 0) {
        const double wall = nowMs(CLOCK_MONOTONIC), processor = nowMs(CLOCK_THREAD_CPUTIME_ID);
        co_await nextFrame();
        frames.push_back(nowMs(CLOCK_MONOTONIC) - wall);
        work.push_back(nowMs(CLOCK_THREAD_CPUTIME_ID) - processor);
    }
    // Sorted only after the loop, which needs back() to be the latest frame. From here on back()
    // is the longest.
    std::ranges::sort(frames);
    std::ranges::sort(work);
    std::printf(
        "%-15s %4zu frames: median %5.1f ms, longest %5.1f ms; main thread: median %5.1f ms, longest %5.1f ms\n", name,
        frames.size(), frames[frames.size() / 2], frames.back(), work[work.size() / 2], work.back());
}

Routine timeDownloads(bool& succeeded) {
    co_await until([] { return state<Scenes>().load("LevelScene"); });
    co_await until([] { return !state<Scenes>().loading(); });
    Sceneloader::instance->showScreen(false);
    co_await realSeconds(4);
    // The condition holds from the start, so this times one second as the baseline for the two
    // downloads.
    co_await timeFrames("no download", [] { return true; });
    for (const char* name : {"first download", "update"}) {
        // Both passes ask for the same pack; the second starts after the first has ended and its
        // extra second has passed.
        const Transfer transfer = state<PackCache>().download("pack");
        co_await timeFrames(name, [&] { return transfer.done(); });
        // An earlier failure is kept, so a good second download can't hide it.
        succeeded = succeeded && transfer.result();
    }
    game().quit();
}

}  // namespace

void timePackInstall(int megabytes) {
    const TempFolder folder;
    GameOptions options = gameOptions();
    // The save gets its own folder beside the pack's sources and content.
    options.data = folder.path / "save";
    Game game(options);
    makePack(folder.path, megabytes);
    ContentBase.set(folder.path / "content");
    startGame();
    while (game.clock.realTime < 3) playFrame();  // the services start
    bool succeeded = true;
    // The routine continues inside runInWindow and writes to succeeded, which therefore has to
    // live until that returns.
    timeDownloads(succeeded);
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
    if (!succeeded || game.errors() > 0) throw std::runtime_error("a download failed, or the game reported errors");
}
