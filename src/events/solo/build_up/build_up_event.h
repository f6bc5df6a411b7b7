// The build-up event: its levels in a kitchen of its own win moons, and moons light up a street. It starts with the
// sixth truck, and again with a later one once the player has finished it.
#pragma once
#include "events/framework/timed_event.h"

namespace vantorel {

class BuildUpEvent : public TimedEvent {
public:
    BuildUpEvent() : TimedEvent("BuildUp") {}

    /// The download popup. The event itself is a street in place of the map, which BuildupEventController opens.
    std::string popup() const override { return "events/build_up/download"; }
    void open() override;
    bool wantsToOpen() const override { return false; }

    bool canRun() const override;
    bool hasPrize() const override;  // the player can pay for an area
    float rim() const override;      // how much of the street is built
    void StartThisEvent() override;
    std::string GetResourcePath() const override;
    void InitEventUIButton(Object& created) override;

    /// Connects the event's levels to the level flow.
    static void start();
};

}  // namespace vantorel
