/*
 * Drives the timed events from one update loop: the map once a second, the calendar when the date
 * changes. The events are picked out of the start checks by a cast, and checks of other kinds are
 * skipped.
 */
#include "events/framework/event_clock.h"

#include "core/game_utilities.h"
#include "core/service.h"
#include "events/framework/event_ui_button.h"
#include "events/framework/sequence_event_controller.h"
#include "events/framework/timed_event.h"
#include "progression/map/main_ui_holder.h"
#include "ui/arrival/events_generator.h"

namespace vantorel {

DEFINE_COMPONENT(EventClock)

void updateCalendar() {
    state<SequenceEventController>().CheckSequence();
    state<GameCalendar>().update();
}

void checkEventWindows() {
    for (const auto& check : state<StartChecks>())
        if (auto* event = dynamic_cast<TimedEvent*>(check.get())) event->checkWindow();
}

void EventClock::onWake() { today_ = GameUtilities::Now().midnight(); }

void EventClock::onUpdate(float) {
    const double now = gameClock().realTime;
    // nextTick_ begins at 0, so the first frame can tick at once. The next tick is counted from
    // now, so a long pause is followed by one tick and not by a burst.
    if (now < nextTick_) return;
    nextTick_ = now + 1;
    if (const Date today = GameUtilities::Now().midnight(); today != today_) {
        today_ = today;
        // The calendar comes first, so that the windows are checked against the new day's dates.
        updateCalendar();
        checkEventWindows();
    }
    if (MainUIHolder::instance && service<EventsGenerator>().areEventsInitialized()) updateMap();
}

/// Also adds the events that a new truck has unlocked meanwhile.
void EventClock::updateMap() {
    for (const auto& check : state<StartChecks>()) {
        auto* event = dynamic_cast<TimedEvent*>(check.get());
        if (!event) continue;
        if (event->isOnMap()) {
            event->checkWindow();  // the queue may have released it since the player arrived
            event->updateOnMap();
            if (event->button()) event->button()->InitMe();
        } else if (event->IsEventAvailable()) {
            event->StartThisEvent();
        }
    }
}

}  // namespace vantorel
