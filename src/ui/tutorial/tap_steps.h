// The steps that wait for a tap anywhere.
#pragma once
#include "ui/tutorial/tutorial_step.h"

namespace vantorel {

/// Shows the overlay until the player taps anywhere.
class WaitForTapStep : public TutorialStepWithView {
    COMPONENT_FROM(WaitForTapStep, TutorialStepWithView, waitForInput)

    float waitForInput = 0;  // real seconds in which taps don't count; with 0, the tap that ended the last step may

protected:
    Routine play() override;
};

/// Also shows an object for as long as the step lasts.
class WaitForTapStepEnableObject : public WaitForTapStep {
    COMPONENT_FROM(WaitForTapStepEnableObject, WaitForTapStep, objectToEnable)

    TutorialTarget objectToEnable;

protected:
    Routine play() override;
    void cleanUp() override;

private:
    Ref<Object> shown_;
};

class WaitForTapStepWithInitialWait : public WaitForTapStep {
    COMPONENT_FROM(WaitForTapStepWithInitialWait, WaitForTapStep, initialWaitTime)

    float initialWaitTime = 0;  // real seconds before the overlay appears

protected:
    Routine play() override;
};

/// Suggests a tap, but any tap ends it. In a level it makes all stations tappable.
class NonCumpulsoryClickWithEvent : public TutorialStepWithView {
    COMPONENT_FROM(NonCumpulsoryClickWithEvent, TutorialStepWithView, waitAtStart, event)

    float waitAtStart = 1;  // real seconds
    Action event;           // runs before the wait

protected:
    Routine play() override;
};

}  // namespace vantorel
