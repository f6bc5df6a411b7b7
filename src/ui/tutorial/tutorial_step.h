// The base classes of a tutorial's steps. A kind of step is a routine that ends by completing the step:
//
//     Routine PauseStep::play() {
//         showView();
//         co_await realSeconds(2);
//         OnStepComplete();
//     }
#pragma once
#include <functional>

#include "engine/scene/action.h"
#include "engine/scene/routine.h"
#include "ui/tutorial/tutorial_view_data.h"

namespace vantorel {

class TutorialStep : public Component {
    COMPONENT(TutorialStep)
    ACTIONS(OnStepComplete)

    /// Calls `done` once, when the step is completed or skipped.
    void StartStep(std::function<void()> done);
    void OnStepComplete();  // does nothing unless the step is running
    void OnStepSkipped() { OnStepComplete(); }

    bool isPlaying() const { return bool(onComplete); }
    /// True when the routine has thrown, or was stopped, before it completed the step.
    bool hasFailed() const { return isPlaying() && !playing_.running(); }

protected:
    virtual Routine play() = 0;
    /// Undoes what play() has set up, however far it got. It runs before the next step starts.
    virtual void cleanUp() {}
    virtual void afterCompletion() {}

    /// Waits for the condition. The step fails when the object leaves the screen first.
    static Until untilDoneWith(Object&, std::function<bool()> condition);
    static bool wasTapReleased();  // anywhere, in this frame

private:
    std::function<void()> onComplete;
    Routine playing_;
    int runs_ = 0;
};

/// Shows the overlay. By itself it waits until an action calls OnStepComplete.
class TutorialStepWithView : public TutorialStep {
    COMPONENT_FROM(TutorialStepWithView, TutorialStep, viewData, onStepComplete)

    TutorialViewData viewData;
    Action onStepComplete;  // also runs after a skip

protected:
    Routine play() override;
    void cleanUp() override;
    void afterCompletion() override { onStepComplete(); }

    /// The circle and the hand go on `subject`, unless viewData has targets for them.
    void showView(Object* subject = nullptr, std::function<void()> actionCircleClick = {});
};

}  // namespace vantorel
