// The list of what the map sets up when the player arrives. Each timed event has one entry, see TimedEvent:
//
//     state<StartChecks>().add<CarRace>();
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class MyEventsInitializer {
public:
    virtual ~MyEventsInitializer() = default;
    virtual bool IsEventAvailable() = 0;
    /// Called at each arrival on the map while it is available.
    virtual void StartThisEvent() {}
    /// Returns the template to create on the map, or nothing.
    virtual std::string GetResourcePath() const { return {}; }
    virtual void InitEventUIButton(Object& /*created*/) {}
    virtual void TerminateEvent() {}  // called at each arrival while it is unavailable
};

/// state<StartChecks>() holds them in the order of their set-up.
struct StartChecks : std::vector<std::unique_ptr<MyEventsInitializer>> {
    template <class T, class... Args>
    T& add(Args&&... args) {
        auto made = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *made;
        push_back(std::move(made));
        return added;
    }
    /// Returns the first entry that is a T, or null.
    template <class T>
    T* find() const {
        for (const auto& check : *this)
            if (T* found = dynamic_cast<T*>(check.get())) return found;
        return nullptr;
    }
};

}  // namespace vantorel
