/*
 * Shows due reminders from a process of its own while the game is closed, and lets the game take
 * over when it starts. Both sides meet at a lock file in the save's folder: showReminders holds
 * the lock while it works, and RemindersInGame signals the holder until the lock is free. The
 * schedule file beside it carries the reminders from one to the other. When the game ends, the
 * lock is released first and the process started after that.
 */
#include "app/desktop/reminder_process.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <set>
#include <string>
#include <utility>

#include "app/desktop/start_program.h"

namespace vantorel {
namespace {

constexpr double LongestWait = 60;  // seconds; a wait doesn't count the time that the computer sleeps

std::filesystem::path scheduleFile(const std::filesystem::path& folder) { return folder / "reminders"; }

int openLock(const std::filesystem::path& folder) {
    return open((folder / "reminders.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
}

/// Returns 0 if this process now has the lock, or else the process that has it. This kind of lock knows its owner.
pid_t takeLock(int handle) {
    // Start and length stay zero, which locks the whole file.
    flock lock{};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    // If the lock is refused, the second call overwrites the structure with the lock that stands
    // in the way. When that query fails too, as with an invalid handle, the result is also 0 and
    // the caller goes on.
    if (fcntl(handle, F_SETLK, &lock) == 0 || fcntl(handle, F_GETLK, &lock) != 0) return 0;
    // F_UNLCK means that the owner let go between the two calls, so it tries again.
    return lock.l_type == F_UNLCK ? takeLock(handle) : lock.l_pid;
}

volatile std::sig_atomic_t isTerminated = 0;

/// From now on, SIGTERM arrives only while DesktopNotifications waits.
void blockTermination() {
    std::signal(SIGTERM, [](int) { isTerminated = 1; });
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGTERM);
    sigprocmask(SIG_BLOCK, &signals, nullptr);
}

}  // namespace

DesktopNotification toDesktop(const Reminder& reminder, const std::filesystem::path& assets) {
    // The urgency is held within 0 to 2 before the cast: 5 becomes 2, and -1 becomes 0.
    return {.id = reminder.data,
            .title = reminder.title,
            .text = reminder.text,
            .icon = assets / "art" / (reminder.smallIcon + ".svg"),
            .picture = assets / "art" / (reminder.largeIcon + ".svg"),
            .urgency = DesktopNotification::Urgency(std::clamp(reminder.urgency, 0, 2))};
}

void showReminders(const std::filesystem::path& saveFolder, const std::filesystem::path& assets) {
    // Must come before the lock. Whoever holds it may get SIGTERM from the game, which would
    // otherwise end the process with its notifications still on the screen.
    blockTermination();
    const int lock = openLock(saveFolder);
    if (takeLock(lock) != 0) return;
    DesktopNotifications notifications("vantorel");
    notifications.clicked = [](const std::string& kind, const std::string& activationToken) {
        // The new process inherits the environment, so the token has to be set before the start.
        if (!activationToken.empty()) setenv(ActivationTokenVariable, activationToken.c_str(), true);
        startProgram(kind.empty() ? std::vector<std::string>() : std::vector{"--notification=" + kind});
    };
    std::set<std::pair<int64_t, std::string>> shown;  // a full disk may refuse the shortened schedule
    while (!isTerminated && notifications.process()) {
        ReminderSchedule schedule(scheduleFile(saveFolder));
        const Date now = Date::now();
        for (const Reminder& reminder : schedule.due(now)) {
            const std::pair key(reminder.time, reminder.data);
            // A reminder that can't be shown stays in the schedule for the next round. One shown
            // before isn't shown again, but is still finished, in case the file kept it.
            if (!shown.contains(key) && !notifications.show(toDesktop(reminder, assets))) continue;
            shown.insert(key);
            schedule.finish(reminder, now);
        }
        if (schedule.empty() && !notifications.anyShown()) return;
        const double next = schedule.empty() ? 0 : (schedule.next() - now).totalSeconds();
        // Due in 25 seconds, it waits 25; due in 300, it waits 60 and reads the schedule again. An
        // empty schedule or an overdue reminder also gives 60, which keeps the loop from spinning.
        notifications.wait(next > 0 ? std::min(next, LongestWait) : LongestWait);
    }
    notifications.closeAll();  // a click could no longer be answered
}

RemindersInGame::RemindersInGame(std::filesystem::path saveFolder)
    : folder_(std::move(saveFolder)), lock_(openLock(folder_)) {
    // With 10 ms per attempt, the other process has about 1.5 seconds to end by itself, then
    // SIGKILL follows for half a second.
    constexpr int MostAttempts = 200, PoliteAttempts = 150;
    for (int attempt = 0; attempt < MostAttempts; attempt++) {
        const pid_t other = takeLock(lock_);
        // Zero or a negative number must not reach kill, which would signal a whole group of
        // processes.
        if (other <= 0) return;
        kill(other, attempt < PoliteAttempts ? SIGTERM : SIGKILL);
        usleep(10'000);
    }
}

RemindersInGame::~RemindersInGame() {
    // Closed before the start, or the new process could find the lock taken and return at once.
    close(lock_);
    std::error_code error;
    if (std::filesystem::exists(scheduleFile(folder_), error)) startProgram({"--notify"});
}

}  // namespace vantorel
