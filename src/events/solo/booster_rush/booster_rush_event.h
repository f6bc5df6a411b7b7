// The booster rush in the calendar. booster_rush_event_static_data.h has its rules.
#pragma once
#include "events/framework/timed_event.h"

namespace vantorel {

class BoosterRushEvent : public TimedEvent {
public:
    BoosterRushEvent() : TimedEvent("BoosterRush") {}

    std::string popup() const override { return "events/booster_rush/popup"; }
    void StartThisEvent() override;
    void completed() override { CompletEvent(); }

    /// Ends the streak if the last level was left or lost.
    static void InitializeEvent();

    static void StartEvent();
    static void CompletEvent();
    static void CollectTargetEvent(int Target, int RushTime);
};

/// Lends the boosters, and counts the won levels.
void startBoosterRush();

}  // namespace vantorel
