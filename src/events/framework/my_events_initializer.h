// Adds a timed event to the main screen. Each event registers one initializer:
//
//     state<StartChecks>().push_back(std::make_unique<CarRaceStart>());
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class MyEventsInitializer {
public:
    virtual ~MyEventsInitializer() = default;
    virtual bool IsEventAvailable() = 0;
    /// Returns the template to create on the main screen while the event is available.
    virtual std::string GetResourcePath() const = 0;
    virtual void InitEventUIButton(Object& created) = 0;
    virtual void TerminateEvent() {}  // called at each arrival on the map while the event is unavailable
};

/// state<StartChecks>() holds all initializers, in the order of their buttons.
struct StartChecks : std::vector<std::unique_ptr<MyEventsInitializer>> {};

}  // namespace vantorel
