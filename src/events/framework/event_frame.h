// Dresses the popup of a timed event: its colours, title, picture and countdown come from the event's row.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

class TimedEvent;

/// Part of the templates events/popup and events/board. It finds the event by the popup's id, unless `event` names it.
class EventFrame : public Component {
    COMPONENT(EventFrame, event, ribbon, title, stage, picture, time)
    ACTIONS(showHelp)

    std::string event;                  // the id of its row, for an event with several popups
    Ref<Image> ribbon, stage, picture;  // a popup may do without the last two
    Ref<Text> title, time;

    void showHelp();

    void onWake() override;
    void onUpdate(float) override;

private:
    void showTitle();

    Ref<TimedEvent> event_;
};

}  // namespace vantorel
