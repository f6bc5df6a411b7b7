// The run of an event that stores its own countdown. Derive such an event from TruckEvent instead of TimedEvent:
//
//     class FlowerEvent : public TruckEvent {
//     public:
//         FlowerEvent() : TruckEvent("ColorEvent", {.EventDateKey = StartDateForFlowerEvent,
//                                                   .EventActiveStateKey = IsCurretlyRunningEventFlower,
//                                                   .EventFreshUnlockedKey = FlowerEventFreshUnlockedKey}) {}
//     };
#pragma once
#include <optional>
#include <string>
#include <utility>

#include "engine/base/signal.h"
#include "events/framework/timed_event.h"

namespace vantorel {

class PopOpenCloseAnim;

/// A run begins inside a window of the calendar, ends with it, and there is one in each window.
class CommonEventTimer {
public:
    /// The event's own save keys.
    struct Keys {
        std::string EventDateKey;           // when the run ends, a timer of GlobalTimerScript
        std::string EventActiveStateKey;    // "Yes" while it runs
        std::string EventFreshUnlockedKey;  // set when the player has opened the event in this run
    };
    CommonEventTimer(Keys keys, const CalendarRow& row) : keys_(std::move(keys)), row_(&row) {}

    /// Starts a run for a player who has this truck. Returns false when one is running or was running in this window,
    /// when today is outside the window, and when the event needs a later truck.
    bool StartThisEvent(int TruckID);
    /// Ends the run at once. The next one begins in the next window.
    void TurnOffTimerAndReset();
    bool IsEventOver() const;
    bool isRunning() const;  // from StartThisEvent until its end, which the event may have called earlier
    int TruckRequired() const;
    /// "3d 4h", "2h 5m" or "9m 30s".
    std::string timeLeft() const;

    bool IsEventFreshUnlocked() const;  // true until EventOpenOnce is called in this run
    void EventOpenOnce() const;

    Signal<> OnEventStart, OnEventEnd;

private:
    bool ranInThisWindow() const;

    Keys keys_;
    const CalendarRow* row_;
};

class TruckEvent : public TimedEvent {
public:
    TruckEvent(const std::string& id, CommonEventTimer::Keys keys)
        : TimedEvent(id), EventTimer(std::move(keys), row()) {}

    CommonEventTimer EventTimer;

    /// True while the player can earn something. A run may end before its window.
    bool isOn() const { return isRunning() && EventTimer.isRunning(); }
    bool isGoingOn() const override { return isOn(); }

    /// After a run that has ended early, the countdown says "Finished" for the rest of the window.
    std::optional<Date> runEnd() const override;
    /// By itself, the popup opens once in each run, and whenever there is a prize.
    bool wantsToOpen() const override { return hasPrize() || (isOn() && EventTimer.IsEventFreshUnlocked()); }
    /// Opens the popup, or says that the run is over.
    void open() override;
    /// What it says then, in the player's language.
    virtual std::string overText() const;
    /// Closes the popup and says that the run is over, if it has ended meanwhile. Call it before the player spends or
    /// collects something.
    bool leaveWhenOver(PopOpenCloseAnim& popup);
    /// Does so for a popup that stays open past the end, as soon as it has shown everything.
    void updateOnMap() override;
    /// Notes that the player has seen this run's first opening.
    void ClaimFreshUnlock();

    void begun() override;
    void ended() override { EventTimer.TurnOffTimerAndReset(); }
};

}  // namespace vantorel
