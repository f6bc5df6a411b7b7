// The step that waits for a click on a button of the interface.
#pragma once
#include <memory>

#include "engine/view/canvas.h"
#include "ui/tutorial/tutorial_step.h"

namespace vantorel {

/// Locks the input while it waits at the start, and then lifts the button over the overlay.
class StepUIButtonClick : public TutorialStepWithView {
    COMPONENT_FROM(StepUIButtonClick, TutorialStepWithView, inputButton, waitAtStart, event)

    TutorialTarget inputButton;
    float waitAtStart = 1;  // real seconds, for example for a popup to open
    Action event;           // runs before the wait

protected:
    Routine play() override;
    void cleanUp() override;

    /// The two halves of play(), for steps that have more to do between them.
    TimeWait begin();
    Routine waitForClick();
    /// Makes a click on the button call `clicked` for as long as `owner` lives.
    virtual void AddListener(Object& button, const Mortal& owner, std::function<void()> clicked);

private:
    void RemoveListener();

    std::unique_ptr<Mortal> listening_;
    Ref<Canvas> lift_;
    bool wasClicked_ = false;
};

}  // namespace vantorel
