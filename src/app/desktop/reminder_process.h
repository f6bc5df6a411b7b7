// While the game is closed, a process without a window shows its reminders. It doesn't touch the save.
#pragma once
#include <filesystem>

#include "core/vantorel.h"
#include "engine/platform/desktop_notifications.h"
#include "ui/notifications/reminder_schedule.h"

namespace vantorel {

DesktopNotification toDesktop(const Reminder&, const std::filesystem::path& assets);

/// Shows the reminders until none is left and none is on the screen, or until the game starts. Only one process does so
/// at a time; a second one returns at once.
void showReminders(const std::filesystem::path& saveFolder, const std::filesystem::path& assets);

/// Ends that process, and starts it again when this object is destroyed, unless no reminders are left.
class RemindersInGame {
public:
    explicit RemindersInGame(std::filesystem::path saveFolder);
    ~RemindersInGame();
    RemindersInGame(const RemindersInGame&) = delete;

private:
    std::filesystem::path folder_;
    int lock_;
};

}  // namespace vantorel
