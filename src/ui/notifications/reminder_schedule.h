// The reminders that are still to come. They are kept in a file, because another process shows them while the game is
// closed. Only one process may use the file at a time.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/describe.h"

namespace vantorel {

struct Reminder {
    int id = -1;       // replaces the reminder with the same id; -1 replaces none
    std::string data;  // what the game learns when the reminder is tapped
    std::string title, text;
    std::string smallIcon, largeIcon;  // the names of files in assets/art
    int urgency = 1;                   // 0 to 2
    int64_t time = 0;                  // Date::ticks
    int repeatDays = 0;                // 0: it comes only once
    RECORD(Reminder, id, data, title, text, smallIcon, largeIcon, urgency, time, repeatDays)
};

class ReminderSchedule {
public:
    explicit ReminderSchedule(std::filesystem::path file = {});  // without a file it is kept in memory only

    void add(const std::vector<Reminder>&);
    void cancel(int id);
    bool clear();  // deletes the file; returns false when that fails

    bool empty() const { return reminders_.empty(); }
    const std::vector<Reminder>& all() const { return reminders_; }
    Date next() const;  // the time of the earliest one; call it only when there is one

    /// Returns the reminders whose time has come, earliest first.
    std::vector<Reminder> due(Date now) const;
    /// Removes a reminder that was shown, or moves it to its next time.
    void finish(const Reminder&, Date now);

private:
    void store() const;

    std::filesystem::path file_;
    std::vector<Reminder> reminders_;  // by time
};

}  // namespace vantorel
