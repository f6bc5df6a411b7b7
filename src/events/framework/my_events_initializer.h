// How a timed feature comes to the main screen.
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
    /// Of the template that is created on the main screen while it is.
    virtual std::string GetResourcePath() const = 0;
    virtual void InitEventUIButton(Object& created) = 0;
    virtual void TerminateEvent() {}  // at each arrival while it isn't
};

/// state<StartChecks>(), in their order.
struct StartChecks : std::vector<std::unique_ptr<MyEventsInitializer>> {};

}  // namespace vantorel
