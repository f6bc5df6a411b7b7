/*
 * Runs a tutorial step as a routine and reports its end through one callback. StartStep stores the
 * callback and starts play(); while the callback is held, the step counts as playing.
 * OnStepComplete takes it out, stops the routine, cleans up, and only then calls back, so a
 * following step finds the overlay released.
 */
#include "ui/tutorial/tutorial_step.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/view/hidden.h"
#include "ui/tutorial/tutorial_view.h"

namespace vantorel {

DEFINE_COMPONENT(TutorialStep)
DEFINE_COMPONENT(TutorialStepWithView)

void TutorialStep::StartStep(std::function<void()> done) {
    onComplete = std::move(done);
    // If play() completes the step at once and the callback restarts it, run is 1 but runs_ is 2,
    // and the older routine must not replace the newer one.
    const int run = ++runs_;
    const Routine started = play();
    if (run == runs_) playing_ = started;  // otherwise it has ended at once and was started again
}

void TutorialStep::OnStepComplete() {
    // Emptying the member first makes a repeated call, even one from cleanUp(), return below.
    const auto done = std::exchange(onComplete, nullptr);
    if (!done) return;
    playing_.stop();
    guard("the end of the tutorial step " + pathOf(*this), [this] { cleanUp(); });
    done();
    afterCompletion();
}

Until TutorialStep::untilDoneWith(Object& object, std::function<bool()> condition) {
    return until([target = Ref(&object), path = object.path(), condition = std::move(condition)] {
        if (condition()) return true;
        if (!target || !isShown(*target)) throw std::runtime_error("'" + path + "' is not on the screen");
        return false;
    });
}

bool TutorialStep::wasTapReleased() { return std::ranges::any_of(state<Input>().touches(), &Touch::released); }

Routine TutorialStepWithView::play() {
    showView();
    co_await until([this] { return !isPlaying(); });
}

void TutorialStepWithView::cleanUp() {
    if (TutorialView* view = TutorialView::find()) view->HideView();
}

void TutorialStepWithView::showView(Object* subject, std::function<void()> actionCircleClick) {
    TutorialViewData shown = viewData;
    // Fills gaps in the copy only, so viewData stays unset for a later run with another subject.
    for (TutorialTarget* target : {&shown.transformCircleTarget, &shown.transformHandTarget})
        if (!target->isSet()) *target = subject;
    try {
        TutorialView::get().ShowView(shown, std::move(actionCircleClick));
    } catch (const std::exception& error) {
        throw std::runtime_error("HintTime-StartStep objectName:" + object().name + ", Error Message: " + error.what());
    }
}

}  // namespace vantorel
