// The overlay that explains a timed event: template events/help.
#pragma once
#include <string>
#include <vector>

#include "engine/ui/text.h"
#include "events/framework/calendar.h"

namespace vantorel {

class EventHelp : public Component {
    COMPONENT(EventHelp, title, callouts)

    Ref<Text> title;
    std::vector<Ref<Object>> callouts;

    /// Opens the overlay over everything. Its calendar button shows the running window, or the dates that are given,
    /// and leads to the calendar of all events.
    static void open(const CalendarRow&);
    static void open(const CalendarRow&, Date start, Date end);

private:
    void show(const CalendarRow&);
};

}  // namespace vantorel
