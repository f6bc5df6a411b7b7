// The state of a calendar event at this moment: whether it is unlocked and running, and how long it still lasts.
//
//     const WeekMonthlyEventTimer timer(state<GameCalendar>().row("CarRace"));
//     if (timer.IsEventActiveAndUnlocked()) label->text = timer.TimerString();
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "events/framework/calendar.h"

namespace vantorel {

/// It keeps nothing, so it is always right, also after midnight.
class WeekMonthlyEventTimer {
public:
    explicit WeekMonthlyEventTimer(const CalendarRow& row) : row_(&row) {}

    bool IsEventIsUnlocked() const;
    bool IsEventIsActive() const { return window().has_value(); }  // it runs today
    /// True when it is unlocked, runs today and was released by the queue of new events.
    bool IsEventActiveAndUnlocked() const;

    std::optional<EventWindow> window() const;
    Date GetEventStartDateTime() const;  // now when it doesn't run
    Date GetEventEndDateTime() const;    // the last second of its window
    std::string StartTime() const { return GetEventStartDateTime().text(); }
    std::string EndTime() const { return GetEventEndDateTime().text(); }
    double eventTimeInMinutes() const;  // until the window ends

    /// "02d 14h", "05m 09s", "45 sec", "Locked" or "Finished", in the player's language.
    std::string TimerString() const;
    /// The same for any other end.
    static std::string textUntil(Date end);

    /// Handles a tap on the event's button: it opens the event, or says why it can't.
    void UnlockedBtnClick(const std::function<void()>& open) const;
    /// Notes that the event's popup has opened in this window.
    void IsOpenOnceCalled() const;

private:
    void ClickEvent(const std::function<void()>& open) const;
    const CalendarRow* row_;
};

}  // namespace vantorel
