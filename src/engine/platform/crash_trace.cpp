#include "engine/platform/crash_trace.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <csignal>

#include "engine/platform/storage.h"

namespace engine {
namespace {

constexpr const char* FileName = "crash";

// What the signal handler needs. It may only make system calls.
std::array<char, 4096> path;
pid_t process = 0;  // the crash of a forked copy isn't the game's

void print(int handle, const char* text, size_t length) {
    [[maybe_unused]] const ssize_t done = write(handle, text, length);
}

void writeTrace(int signal) {
    const int handle = getpid() == process ? open(path.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600) : -1;
    if (handle >= 0) {
        const std::array<char, 10> title{
            's', 'i', 'g', 'n', 'a', 'l', ' ', char('0' + signal / 10), char('0' + signal % 10), '\n'};
        print(handle, title.data(), title.size());
        std::array<void*, 64> calls;
        backtrace_symbols_fd(calls.data(), backtrace(calls.data(), int(calls.size())), handle);
        close(handle);
    }
    raise(signal);  // SA_RESETHAND has restored the default, which ends the program
}

}  // namespace

void traceCrashes(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / FileName;
    if (file.native().size() >= path.size()) return;
    file.native().copy(path.data(), file.native().size());
    process = getpid();
    std::array<void*, 1> first;
    backtrace(first.data(), 1);  // the first call loads a library, which a signal handler must not do
    provideSignalStack();
    struct sigaction action{};
    action.sa_handler = writeTrace;
    action.sa_flags = SA_RESETHAND | SA_ONSTACK;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
}

std::string takeCrashTrace(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / FileName;
    std::string text;
    std::error_code error;
    if (!std::filesystem::exists(file, error) || !readFile(file, text)) return "";
    return std::filesystem::remove(file, error) ? text : "";  // else each start would report it again
}

void provideSignalStack() {
    static std::array<char, 1 << 16> stack;
    stack_t current{};
    sigaltstack(nullptr, &current);
    if (!(current.ss_flags & SS_DISABLE)) return;
    const stack_t own{.ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()};
    sigaltstack(&own, nullptr);
}

}  // namespace engine
