#include "playtest/gallery/forked_copy.h"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <system_error>
#include <thread>
#include <vector>

#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"

namespace vantorel {
namespace fs = std::filesystem;
namespace {

enum ExitCode { Yes = 0, No = 64, Threw = 65 };
constexpr unsigned TimeLimit = 600;  // seconds; a copy needs two, and much longer on a busy machine

/// A forked process shares its parent's position in every open file. Reading a font would move it under the parent.
void reopenReadOnlyFiles() {
    for (const fs::path& link : std::vector<fs::path>(fs::directory_iterator("/proc/self/fd"), {})) {
        const int shared = std::stoi(link.filename());
        if (!fs::is_regular_file(link) || (fcntl(shared, F_GETFL) & O_ACCMODE) != O_RDONLY) continue;
        const int own = open(link.c_str(), O_RDONLY);
        if (own < 0) throw std::system_error(errno, std::generic_category(), "cannot reopen a file");
        lseek(own, lseek(shared, 0, SEEK_CUR), SEEK_SET);
        dup2(own, shared);
        close(own);
    }
}

/// A fork keeps only the calling thread, so the copy would wait for ever for the work of any other.
void waitForOtherThreads() {
    engine::state<engine::ThreadPool>().stopThreads();
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(TimeLimit);
    while (std::distance(fs::directory_iterator("/proc/self/task"), {}) > 1) {
        if (std::chrono::steady_clock::now() > limit) throw std::runtime_error("cannot fork while other threads run");
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

[[noreturn]] void runCopy(const std::function<bool()>& work) {
    try {
        alarm(TimeLimit);
        engine::discardAllWrites();
        reopenReadOnlyFiles();
        _exit(work() ? Yes : No);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    _exit(Threw);
}

}  // namespace

std::optional<bool> runInForkedCopy(const std::function<bool()>& work) {
    waitForOtherThreads();
    std::fflush(nullptr);
    const pid_t copy = fork();
    if (copy < 0) throw std::system_error(errno, std::generic_category(), "cannot fork");
    if (copy == 0) runCopy(work);

    int status = 0;
    while (waitpid(copy, &status, 0) < 0)
        if (errno != EINTR) return {};
    if (!WIFEXITED(status) || (WEXITSTATUS(status) != Yes && WEXITSTATUS(status) != No)) return {};
    return WEXITSTATUS(status) == Yes;
}

}  // namespace vantorel
