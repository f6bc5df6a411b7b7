// kills COUNT [SEED [PLAYER]]: lets bots play on the days of two months, and kills the game COUNT times at random
// moments. After each kill it must start again and go on, with everything that was earned neither lost nor paid twice.
// PLAYER repeats what happened to one of them. The environment's JOBS is the number of processes.
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <new>
#include <thread>
#include <vector>

#include "engine/base/random.h"
#include "visit.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

constexpr int KillsOfAPlayer = 25;
constexpr double SecondsToKill = 240;  // of play, on average
constexpr int FirstLevels[] = {1, 20, 1, 100, 400, 820};

template <class T>
T& inSharedMemory() {
    void* memory = mmap(nullptr, sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    return *new (memory) T;
}

struct Player {
    int number, kills;
    uint64_t seed = 0;
    VisitRecord& record = inSharedMemory<VisitRecord>();
    VisitPlan plan = {};
    int killed = 0, problems = 0;
    double hours = 0;

    std::string name() const { return "player " + std::to_string(number); }

    void report(const std::string& what) {
        problems++;
        std::printf("%s, kill %d, %s, after %.1f s: %s\nThe last taps:\n%sand before the last kill:\n%s\n",
                    name().c_str(), killed, engine::Date{record.date}.text("yyyy-MM-dd HH:mm:ss").c_str(),
                    record.seconds, what.c_str(), record.taps, record.earlierTaps);
        std::fflush(stdout);
    }

    /// Plays in a process of its own. Returns whether it was killed.
    bool visit() {
        record.state = VisitRecord::State::Starting;
        record.seconds = 0;
        std::strcpy(record.earlierTaps, record.taps);
        record.problem[0] = record.taps[0] = 0;
        std::fflush(nullptr);
        const pid_t child = fork();
        if (child == 0) playUntilKilled(plan, record);
        int status = 0;
        waitpid(child, &status, 0);
        hours += record.seconds / 3600;
        if (record.problem[0]) report(record.problem);
        if (WIFSIGNALED(status)) {
            if (WTERMSIG(status) == SIGKILL || WTERMSIG(status) == SIGALRM) return true;
            report(std::string("it crashed: ") + strsignal(WTERMSIG(status)));
        }
        return false;
    }

    void play() {
        engine::Random random(seed + uint64_t(number));
        const int level = FirstLevels[size_t(number) % std::size(FirstLevels)];
        plan.folder = fs::temp_directory_path() / ("kills-" + std::to_string(getpid()));
        plan.seconds = SecondsToKill;
        plan.isOnline = number % 4 != 3;
        plan.loadsSheets = number % 4 == 2;
        plan.player.seed = random.range(1, 1'000'000);
        plan.player.buys = number % 2 == 1;
        fs::remove_all(plan.folder);
        prepareSave(plan, level);
        record.date = plan.player.firstDay.ticks;
        const int64_t last = (plan.player.firstDay + engine::Span::days(60)).ticks;
        plan.player.days = 90;  // the last kills may take longer
        while (killed < kills && problems < 3) {
            plan.seed = uint64_t(random.range(0, 1'000'000'000));
            const bool wasKilled = visit();
            killed += wasKilled;
            // A start that was killed on the title may have left the beginning of the day to the next one.
            if (record.state != VisitRecord::State::Starting) plan.lastSeen = {record.date};
            // The player comes back at once, or after some of the days that are left.
            const int64_t left = std::max<int64_t>(last - record.date, 0) / std::max(kills - killed, 1);
            const bool isAtOnce = !wasKilled || random.range(0, 2) == 0;
            record.date += isAtOnce ? engine::Span::Second : int64_t(double(left) * random.range(0.f, 2.f));
        }
        std::printf(
            "%s: level %d, %s%s, %d kills in %.1f hours of play until %s, %d in downloads, %d starts and %d futures "
            "compared, %d problems\n",
            name().c_str(), level, plan.isOnline ? "online" : "offline", plan.player.buys ? ", buys" : "", killed,
            hours, engine::Date{record.date}.text("MM/dd").c_str(), record.downloads, record.starts, record.futures,
            problems);
        if (problems == 0) fs::remove_all(plan.folder);
    }
};

}  // namespace

int main(int count, char** words) {
    const auto number = [&](int index, int otherwise) { return count > index ? std::atoi(words[index]) : otherwise; };
    const int kills = number(1, 0), only = number(3, -1);
    if (kills < 1) {
        std::fprintf(stderr, "kills COUNT [SEED [PLAYER]]\n");
        return 2;
    }
    const uint64_t seed = uint64_t(number(2, 1)) * 1'000'000;
    const char* jobs = std::getenv("JOBS");  // NOLINT(concurrency-mt-unsafe): no other thread runs yet
    const int players = (kills + KillsOfAPlayer - 1) / KillsOfAPlayer;
    const int workers = std::clamp(jobs ? std::atoi(jobs) : int(std::thread::hardware_concurrency()), 1, players);

    struct Totals {
        std::atomic<int> next = 0, killed = 0, problems = 0;
    };
    auto& totals = inSharedMemory<Totals>();
    for (int worker = 0; worker < workers; worker++) {
        if (fork() > 0) continue;
        for (int i; (i = totals.next++) < players;) {
            if (only >= 0 && i != only) continue;
            Player player{i, std::min(KillsOfAPlayer, kills - i * KillsOfAPlayer), seed};
            player.play();
            totals.killed += player.killed;
            totals.problems += player.problems;
        }
        std::fflush(nullptr);
        _exit(0);
    }
    while (wait(nullptr) > 0) {
    }
    std::printf("%d kills, %d problems\n", totals.killed.load(), totals.problems.load());
    return totals.problems > 0 || (only < 0 && totals.killed < kills);
}
