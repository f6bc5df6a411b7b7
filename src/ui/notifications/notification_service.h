// The device's notification service, as far as the running game needs it.
#pragma once
#include "core/service.h"
#include "core/vantorel.h"
#include "ui/notifications/reminder_schedule.h"

namespace vantorel {

/// The default, for scripts and tests, has none. The game then shows its reminders as toasts.
class NotificationService {
public:
    virtual ~NotificationService() = default;
    virtual bool show(const Reminder&) { return false; }
    virtual void update() {}  // reports taps to the LaunchIntent
    virtual void closeAll() {}
    /// Prepares the device to show the reminders while the game is closed, or no longer.
    virtual void setReminders(bool /*any*/) {}
};

}  // namespace vantorel
