// Runs the endless treasure on the map: its rounds, its button and its popup.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"
#include "events/framework/my_events_initializer.h"

namespace vantorel {

/// A round lasts as long as the event's entry in the calendar, and starts when the player comes to the map.
class EndlessTreasureEventStartCheck : public MyEventsInitializer {
public:
    /// Moves on to the next phase if its time has come. Returns whether a round is running.
    static bool CheckEventStatus();
    /// The same, and the calendar also lets the event run today.
    static bool IsRunning();

    bool IsEventAvailable() override { return IsRunning(); }
    std::string GetResourcePath() const override { return "shop/treasure/entry"; }
    void InitEventUIButton(Object&) override {}
    void TerminateEvent() override;
};

/// Shows the button while a round is running, with the time that is left.
class EndlessTreasureButton : public Component {
    COMPONENT(EndlessTreasureButton, button, label)

    Ref<Object> button;
    Ref<Text> label;

    void onStart() override;
    void onUpdate(float) override;

private:
    bool isRunning_ = false;
};

void startEndlessTreasure();

}  // namespace vantorel
