/*
 * Plays a list of tasks in several forked processes and returns the reports in the order of the
 * tasks. workAll() deals the tasks out like cards: child k of n plays tasks k, k + n, k + 2n and
 * so on in one game, and writes each report as raw bytes to its own temporary file. When the
 * children have ended, the parent reads one report from each file in turn.
 */
#include "crew.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <system_error>
#include <thread>

#include "core/session/always_alive_script.h"
#include "core/start.h"
#include "events/solo/build_up/buildup_event_pack.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/start.h"
#include "levelplay/start.h"

using namespace vantorel;

namespace {

/// Plays every `step`th task from `first` on, and writes the reports. One game serves them all, because starting a
/// game costs as much as playing a level.
void work(const engine::GameOptions& options, const std::vector<Task>& tasks, size_t first, size_t step,
          std::FILE* out) {
    engine::Game game(options);
    IsLoadBundleFromLocal.set(true);
    startCore();
    startLevelData();
    startLevelPlay();
    BuildupEventPack::start();
    engine::world().kept().add("PlayState").add<AlwaysAliveScript>();
    for (size_t i = first; i < tasks.size(); i += step) {
        const Task& task = tasks[i];
        const auto play = [&] {
            game.random = engine::Random(engine::Random(task.seed).bits());  // successive seeds would overlap
            if (task.draft) LevelConfig::Try(*task.draft);
            return workShift(task.level, task.subLevel, task.cook ? &*task.cook : nullptr, task.upgrades);
        };
        // This report is dropped. play() sets the seed anew, so the second run begins with the
        // same random numbers.
        if (i == first) play();  // a game's first level goes a little differently
        const ShiftReport report = play();
        std::fwrite(&report, sizeof report, 1, out);
    }
    // The child leaves with _exit(), which doesn't flush stdio, so buffered reports would be lost
    // without this.
    std::fflush(out);
}

// hardware_concurrency() may return 0, and JOBS may be 0 or negative; the result is then 1.
size_t processCount() {
    const char* jobs = std::getenv("JOBS");  // NOLINT(concurrency-mt-unsafe): no other thread runs yet
    return size_t(
        std::max(1, engine::numberIn<int>(jobs ? jobs : "").value_or(int(std::thread::hardware_concurrency()))));
}

}  // namespace

// `number` runs from 0 to size - 1, and size must be at least 2. The four good cooks react in .35,
// .383, .417 and .45 seconds.
CookSkill Crew::member(int number) const {
    const float subLevel = float(number) / float(size - 1);
    return {std::lerp(best.reaction, worst.reaction, subLevel), std::lerp(best.slips, worst.slips, subLevel)};
}

std::vector<ShiftReport> workAll(const engine::GameOptions& options, const std::vector<Task>& tasks) {
    const size_t workers = std::min(processCount(), tasks.size());
    std::fflush(nullptr);  // otherwise each child process would print the buffered output again
    std::vector<std::FILE*> reports;
    for (size_t worker = 0; worker < workers; worker++) {
        // Opened before the fork, so parent and child share the file and its position.
        reports.push_back(std::tmpfile());
        const pid_t child = reports.back() ? fork() : -1;
        if (child < 0) throw std::system_error(errno, std::generic_category(), "no cook can begin");
        if (child > 0) continue;
        work(options, tasks, worker, workers, reports.back());
        _exit(0);
    }
    while (wait(nullptr) > 0) {
    }
    // The children's writes have moved the shared positions to the end.
    for (std::FILE* file : reports) std::rewind(file);
    std::vector<ShiftReport> all(tasks.size());
    // With 3 workers, the first file holds reports 0, 3, 6 and so on. A short read means that a
    // child ended early.
    for (size_t i = 0; i < tasks.size(); i++)
        if (std::fread(&all[i], sizeof all[i], 1, reports[i % workers]) != 1)
            throw std::runtime_error("the cook of level " + std::to_string(tasks[i].level) + " has not come back");
    for (std::FILE* file : reports) std::fclose(file);
    return all;
}
