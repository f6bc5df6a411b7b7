/*
 * Each step is a coroutine that shows the overlay, waits for a released tap and reports
 * completion. Two variants wrap the plain step, adding an object or a delay around it, while the
 * last has its own sequence with an event and an input signal.
 */
#include "ui/tutorial/tap_steps.h"

#include "core/input_button.h"

namespace vantorel {

DEFINE_COMPONENT(WaitForTapStep)
DEFINE_COMPONENT(WaitForTapStepEnableObject)
DEFINE_COMPONENT(WaitForTapStepWithInitialWait)
DEFINE_COMPONENT(NonCumpulsoryClickWithEvent)

Routine WaitForTapStep::play() {
    showView();
    if (waitForInput > 0) co_await realSeconds(waitForInput);
    co_await until(wasTapReleased);
    // Completing a frame later keeps the next step from starting in the same frame as this
    // release.
    co_await nextFrame();
    OnStepComplete();
}

Routine WaitForTapStepEnableObject::play() {
    shown_ = &objectToEnable.need();
    shown_->setActive(true);
    co_await WaitForTapStep::play();
}

void WaitForTapStepEnableObject::cleanUp() {
    WaitForTapStep::cleanUp();
    // shown_ is set only once play() has found the object, so a step that failed or never got that
    // far hides nothing.
    if (shown_) shown_->setActive(false);
}

Routine WaitForTapStepWithInitialWait::play() {
    co_await realSeconds(initialWaitTime);
    // The delays add up: with an initial wait of 2 and waitForInput at 1, the overlay appears
    // after 2 seconds and taps count after 3.
    co_await WaitForTapStep::play();
}

Routine NonCumpulsoryClickWithEvent::play() {
    event();
    co_await realSeconds(waitAtStart);
    InputManager::RaiseOnSetInputButtonState(true);
    showView();
    co_await until(wasTapReleased);  // a tap on the circle is one of these
    OnStepComplete();
}

}  // namespace vantorel
