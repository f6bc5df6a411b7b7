/*
 * Keeps a file on disk during risky work and appends `!` to it when that work fails. set() writes
 * the name, hands the descriptor to the signal handler and starts a timer, which keepAlive()
 * restarts. noteFailure() runs on a crash signal or when the timer expires. Later, read() turns
 * `truck6!` into `truck6` with isCertain true, and a plain `truck6` into the same name with false.
 * The handler's state is global, so it serves one mark at a time.
 */
#include "engine/platform/risk_mark.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <ctime>
#include <exception>
#include <utility>

#include "engine/platform/crash_trace.h"
#include "engine/platform/storage.h"

namespace engine {
namespace {

constexpr char Certain = '!';
constexpr time_t HangSeconds = 5;
constexpr int HangSignal = SIGVTALRM;
constexpr std::array Signals{SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, HangSignal};

// What the signal handler needs. It may only make system calls.
volatile sig_atomic_t handle = -1;
volatile sig_atomic_t isCertain = 0;
pid_t process = 0;  // a forked copy must not write into its parent's file
std::array<struct sigaction, Signals.size()> previous;

void noteFailure(int signal) {
    if (handle >= 0 && getpid() == process && !isCertain) isCertain = write(handle, &Certain, 1) == 1;
    if (signal == HangSignal) return;
    // After this handler, the signal is handled as it would have been without it.
    for (size_t i = 0; i < Signals.size(); i++)
        if (Signals[i] == signal) sigaction(signal, &previous[i], nullptr);
    // The signal is blocked while its handler runs, so this one arrives on return, under the
    // restored action.
    raise(signal);
}

void handleSignals() {
    provideSignalStack();
    struct sigaction action{};
    action.sa_handler = noteFailure;
    action.sa_flags = SA_RESTART | SA_ONSTACK;
    for (size_t i = 0; i < Signals.size(); i++) sigaction(Signals[i], &action, &previous[i]);
}

timer_t createTimer() {
    timer_t timer{};
    sigevent event{};
    event.sigev_notify = SIGEV_SIGNAL;
    event.sigev_signo = HangSignal;
    timer_create(CLOCK_MONOTONIC, &event, &timer);
    return timer;
}

void watchFor(time_t seconds) {
    // This must happen only once: a second run would save noteFailure itself in `previous`, and a
    // crash would raise its signal without end.
    [[maybe_unused]] static const bool isHandled = (handleSignals(), true);
    static timer_t timer{};
    static pid_t owner = 0;  // a forked process has no timers
    if (owner != getpid()) timer = createTimer(), owner = getpid();
    const itimerspec limit{.it_interval = {}, .it_value = {.tv_sec = seconds, .tv_nsec = 0}};
    timer_settime(timer, 0, &limit, nullptr);
}

}  // namespace

RiskMark::~RiskMark() {
    if (isSet() && std::uncaught_exceptions() > 0) {
        // The hang signal selects the path that writes `!` and returns. The file is then closed
        // but not deleted.
        noteFailure(HangSignal);
        watchFor(0);
        handle = -1;
        close(handle_);
    } else {
        clear();
    }
}

void RiskMark::set(const std::string& what) {
    if (areWritesDiscarded()) return;
    clear();
    std::error_code ignored;
    std::filesystem::create_directories(file_.parent_path(), ignored);
    handle_ = open(file_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (!isSet() || write(handle_, what.data(), what.size()) != std::ssize(what)) return clear();
    what_ = what;
    process = getpid();
    isCertain = 0;
    // Set last, since the handler uses the other values as soon as this isn't negative.
    handle = handle_;
    watchFor(HangSeconds);
}

void RiskMark::keepAlive() {
    if (!isSet()) return;
    if (isCertain) return set(std::string(what_));  // it stood still, but goes on
    watchFor(HangSeconds);
}

void RiskMark::clear() {
    if (!isSet()) return;
    watchFor(0);
    // Reset before the close, so that the handler can't write to a closed or reused descriptor.
    handle = -1;
    close(std::exchange(handle_, -1));
    unlink(file_.c_str());
}

std::optional<RiskMark::Failure> RiskMark::read(const std::filesystem::path& file) {
    std::string text;
    // A process that died between creating the file and writing to it leaves it empty.
    if (!readFile(file, text) || text.empty()) return {};
    const bool wasCertain = text.back() == Certain;
    if (wasCertain) text.pop_back();
    return Failure{text, wasCertain};
}

}  // namespace engine
