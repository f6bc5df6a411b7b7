// Lets the arrival queue wait until the timed events are set up.
#pragma once
#include <functional>

#include "core/vantorel.h"

namespace vantorel {

/// A service that the module events provides. The default finishes at once.
class EventsGenerator {
public:
    virtual ~EventsGenerator() = default;
    /// Called when the map starts. Calling `done` queues the waiting popups and opens the first one.
    virtual void setUpEvents(std::function<void()> done) { done(); }
    virtual bool areEventsInitialized() const { return true; }
};

}  // namespace vantorel
