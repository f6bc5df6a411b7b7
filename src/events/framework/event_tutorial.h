// The first-time tutorial of a timed event, which points at the event's button on the map. It is part of
// assets/scenes/parts/tutorials/events.xml:
//
//     <object id="Flower">
//         <Tutorial prefsKey="Tutorial_Flower" isConditionOverride="true"/>
//         <EventTutorial event="ColorEvent"/>
//         <object id="Open"><StepUIButtonClick inputButton="/Hud/Left/ColorEventButton"
//         event="...ActionForFirstTutorialStep">
#pragma once
#include <string>

#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// Lets the tutorial start at the first arrival at which the event runs.
class EventTutorial : public BaseTutorialCondition {
    COMPONENT_FROM(EventTutorial, BaseTutorialCondition, event)
    ACTIONS(ActionForFirstTutorialStep)

    std::string event;  // the id of its row

    bool IsConditionPassed() const override;
    /// Ends the tutorial when the event ends, because its button disappears.
    void onUpdate(float) override;
    /// Moves the event's button to the top of its column, where the tutorial can point at it.
    void ActionForFirstTutorialStep();
};

/// Queues the first of these tutorials that is due, unless others wait. Call it when the buttons of the events are on
/// the map.
void queueEventTutorial();

}  // namespace vantorel
