// Lets new events appear one at a time. An event with a priority counts as running only after it was released.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/data/describe.h"
#include "events/framework/check_event_activate_deactivate.h"

namespace vantorel {

/// Events join the queue when the player arrives on the map, and each arrival releases at most one.
class EventOpenTimeController : public EventActivation {
public:
    /// Queues the event, and releases the first one in the queue unless the last release was less than half a minute
    /// ago.
    void AddActiveEvent(const std::string& event) override;
    void release(const std::string& event) override;
    bool IsEventActivated(const std::string& event) const override;
    /// Releases all events that wait, for scripts.
    void releaseAll();

private:
    struct ActivatedEvent {
        std::string EventName;
        int64_t ActivateTime = 0;  // in ticks
        bool IsOpenOnce = false;   // saves have this field, but nothing uses it
        RECORD(ActivatedEvent, EventName, ActivateTime, IsOpenOnce)
    };
    struct ActivatedEventRoot {
        std::vector<ActivatedEvent> list;
        RECORD(ActivatedEventRoot, list)
    };
    void LoadActivatedEventData() const;
    void AddIfTimerOver();
    void Save() const;

    std::vector<std::string> waiting_;
    double NextEventOpenTime = 0;           // in seconds since the start
    mutable ActivatedEventRoot activated_;  // released in the current window
    mutable bool IsRootLoaded = false;
};

}  // namespace vantorel
