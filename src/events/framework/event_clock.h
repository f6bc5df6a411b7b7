// Keeps the timed events up to date while the game runs.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/scene/component.h"

namespace vantorel {

/// One object for the whole run. At midnight it moves all events to the new day, and every second it updates the
/// buttons on the map.
class EventClock : public Component {
    COMPONENT(EventClock)

    void onWake() override;
    void onUpdate(float) override;

private:
    static void updateMap();
    Date today_;
    double nextTick_ = 0;
};

/// Stores today's dates of all events.
void updateCalendar();

/// Calls the events' begun() and ended() where they are due.
void checkEventWindows();

}  // namespace vantorel
