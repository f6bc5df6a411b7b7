#include "death.h"

#include <dlfcn.h>
#include <sys/time.h>
#include <unistd.h>

#include <atomic>
#include <csignal>

namespace {

std::atomic<int> writesLeft = -1;  // until the process dies; negative while it may live

template <class Write>
Write original(const char* name) {
    return reinterpret_cast<Write>(dlsym(RTLD_NEXT, name));
}

bool isLastWrite() { return writesLeft >= 0 && writesLeft-- == 0; }

}  // namespace

// The program's own functions replace those of the C library, also for the libraries that write the save.
extern "C" ssize_t write(int file, const void* bytes, size_t count) {
    static const auto real = original<ssize_t (*)(int, const void*, size_t)>("write");
    if (!isLastWrite()) return real(file, bytes, count);
    real(file, bytes, count / 2);
    vantorel::dieNow();
}
extern "C" ssize_t pwrite64(int file, const void* bytes, size_t count, off64_t offset) {
    static const auto real = original<ssize_t (*)(int, const void*, size_t, off64_t)>("pwrite64");
    if (!isLastWrite()) return real(file, bytes, count, offset);
    real(file, bytes, count / 2, offset);
    vantorel::dieNow();
}

namespace vantorel {

void dieNow() {
    kill(getpid(), SIGKILL);
    while (true) pause();
}

void dieSoon(engine::Random& random, int mostWrites) {
    constexpr int MostMicroseconds = 20'000;
    switch (random.range(0, 4)) {
        case 0:
            vantorel::dieNow();
        case 1: {
            const itimerval soon{{}, {0, random.range(1, MostMicroseconds)}};
            signal(SIGALRM, SIG_DFL);  // ends the process as abruptly as SIGKILL
            setitimer(ITIMER_REAL, &soon, nullptr);
            return;
        }
        default:
            writesLeft = random.range(0, mostWrites);
    }
}

}  // namespace vantorel
