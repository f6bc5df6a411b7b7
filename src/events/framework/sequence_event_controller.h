// Lets events take turns: while one runs, the others of the sequence wait.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "events/framework/calendar.h"

namespace vantorel {

struct SequenceEventClass {
    int SequnceIndex = 0;
    std::string event;  // the id of its calendar row
    Weekday StartDay = Weekday::Monday, EndDay = Weekday::Monday;
};

/// Get it with state<SequenceEventController>(). The game has no sequence yet.
class SequenceEventController {
public:
    std::vector<SequenceEventClass> SequenceEventDays;

    /// Chooses the current event. When its window is over, the next one starts today, for as many days as usual, but
    /// not longer than to the end of the week. Call it before GameCalendar::update.
    void CheckSequence();
    int SequenceIndex = -1;  // of the current event; -1 for none

private:
    void begin(const SequenceEventClass&, Date start, Date end);
    void reschedule(const SequenceEventClass& current, Date start, Date end) const;
};

}  // namespace vantorel
