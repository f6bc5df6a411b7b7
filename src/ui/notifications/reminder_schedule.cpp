/*
 * Keeps reminders in order of time and mirrors them in a JSON file if it has a path. The order
 * carries the lookups: next() takes the front, and due() cuts the list with a binary search, so
 * whatever adds a reminder must preserve it.
 */
#include "ui/notifications/reminder_schedule.h"

#include <algorithm>
#include <utility>

#include "engine/base/guard.h"
#include "engine/platform/storage.h"

namespace vantorel {

ReminderSchedule::ReminderSchedule(std::filesystem::path file) : file_(std::move(file)) {
    std::string text;
    if (file_.empty() || !readFile(file_, text)) return;
    try {
        reminders_ = fromJson<std::vector<Reminder>>(text);
        std::ranges::sort(reminders_, {}, &Reminder::time);
    } catch (const DataError&) {  // the game then makes a new schedule
        moveAside(file_);
    }
}

void ReminderSchedule::store() const {
    if (!file_.empty() && !writeFile(file_, toJson(reminders_), true))
        reportError("notifications", "the schedule could not be written");
}

void ReminderSchedule::add(const std::vector<Reminder>& reminders) {
    for (const Reminder& reminder : reminders) {
        // A negative id marks a reminder that replaces no other. Among equal times, the new one
        // goes last.
        if (reminder.id >= 0) std::erase_if(reminders_, [&](const Reminder& old) { return old.id == reminder.id; });
        reminders_.insert(std::ranges::upper_bound(reminders_, reminder.time, {}, &Reminder::time), reminder);
    }
    store();
}

void ReminderSchedule::cancel(int id) {
    if (std::erase_if(reminders_, [&](const Reminder& reminder) { return reminder.id == id; })) store();
}

bool ReminderSchedule::clear() {
    reminders_.clear();
    std::error_code error;
    if (!file_.empty()) std::filesystem::remove(file_, error);
    return !error;
}

// The schedule must not be empty.
Date ReminderSchedule::next() const { return {reminders_.front().time}; }

std::vector<Reminder> ReminderSchedule::due(Date now) const {
    return {reminders_.begin(), std::ranges::upper_bound(reminders_, now.ticks, {}, &Reminder::time)};
}

void ReminderSchedule::finish(const Reminder& shown, Date now) {
    const auto found = std::ranges::find_if(reminders_, [&](const Reminder& reminder) {
        // The caller holds a copy, and reminders with a negative id may share it, so time and
        // title are compared too.
        return reminder.id == shown.id && reminder.time == shown.time && reminder.title == shown.title;
    });
    if (found == reminders_.end()) return;
    reminders_.erase(found);
    if (shown.repeatDays <= 0) return store();
    Reminder again = shown;
    const int64_t period = Span::days(shown.repeatDays).ticks;
    // With a period of 7 days, a reminder for day 1 that is finished on day 16 gets (15 / 7 + 1) *
    // 7 = 21 days more and falls due on day 22.
    again.time += ((now.ticks - shown.time) / period + 1) * period;  // skips the times that have passed
    add({again});
}

}  // namespace vantorel
