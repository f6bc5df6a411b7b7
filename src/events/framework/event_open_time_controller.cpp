/*
 * Holds new events in a queue and records each release with its time in the plain preferences.
 * AddActiveEvent() queues an event and then lets the front one go if the gap has passed, while
 * release() and releaseAll() ignore the gap. The saved list is loaded on the first question about
 * an event.
 */
#include "events/framework/event_open_time_controller.h"

#include <algorithm>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "events/framework/calendar.h"

namespace vantorel {
namespace {

SAVE_KEYS(ActivatedEventKey)  // a plain entry

constexpr double GapSeconds = 30;

}  // namespace

void EventOpenTimeController::AddActiveEvent(const std::string& event) {
    if (!IsEventActivated(event) && std::ranges::count(waiting_, event) == 0) waiting_.push_back(event);
    AddIfTimerOver();
}

void EventOpenTimeController::AddIfTimerOver() {
    const double now = gameClock().realTime;
    if (waiting_.empty() || now < NextEventOpenTime) return;
    // This must be a copy, because release() erases the event from waiting_ and a reference into
    // the queue would not survive that.
    const std::string event = waiting_.front();
    const float factor = CheckEventActivateDeActivate::getCalendar(event).ActivateTime;
    // The row's factor stretches the gap but cannot shorten it: 0 still gives 30 seconds, and 2
    // gives 60.
    NextEventOpenTime = now + double(std::max(factor, 1.f)) * GapSeconds;
    release(event);
}

void EventOpenTimeController::release(const std::string& event) {
    std::erase(waiting_, event);
    // This question also loads the saved list. It has to come before push_back, or a later load
    // would overwrite the new entry.
    if (IsEventActivated(event)) return;
    activated_.list.push_back({event, GameUtilities::Now().ticks});
    Save();
}

void EventOpenTimeController::releaseAll() {
    // The queue is emptied first, so the loop walks its own list while release() erases from
    // waiting_.
    for (const std::string& event : std::exchange(waiting_, {})) release(event);
}

bool EventOpenTimeController::IsEventActivated(const std::string& event) const {
    LoadActivatedEventData();
    return std::ranges::count(activated_.list, event, &ActivatedEvent::EventName) > 0;
}

/// Drops the releases of earlier windows, once in each run. Those of unknown events stay, because their rows may be
/// loaded later, or another version of the game has them.
void EventOpenTimeController::LoadActivatedEventData() const {
    // The flag is set before anything is read, so a load that fails is not tried again.
    if (std::exchange(IsRootLoaded, true)) return;
    const std::string* stored = SPrefs::plainPreferences().find(ActivatedEventKey);
    if (!stored) return;
    try {
        activated_ = fromJson<ActivatedEventRoot>(*stored);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(std::string("EventOpenTimeController LoadData Error: ") + error.what());
        activated_ = {};
        SPrefs::plainPreferences().remove(ActivatedEventKey);
    }
    std::erase_if(activated_.list, [](const ActivatedEvent& event) {
        return state<GameCalendar>().findKey(event.EventName) &&
               !CheckEventActivateDeActivate::CheckEvent_LastupdateTime(event.EventName, event.ActivateTime);
    });
    Save();
}

void EventOpenTimeController::Save() const { SPrefs::plainPreferences().set(ActivatedEventKey, toJson(activated_)); }

}  // namespace vantorel
