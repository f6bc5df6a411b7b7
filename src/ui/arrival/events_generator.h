// The timed events of the main screen, as far as the player's arrival concerns them.
#pragma once
#include <functional>

#include "core/vantorel.h"

namespace vantorel {

/// Provided by the events. Without them all is set up at once.
class EventsGenerator {
public:
    virtual ~EventsGenerator() = default;
    /// Called when the main screen starts; `done` lets the panels of the events queue up and opens the first one.
    virtual void SetUpEvents(std::function<void()> done) { done(); }
    virtual bool areEventsInitialized() const { return true; }
};

}  // namespace vantorel
