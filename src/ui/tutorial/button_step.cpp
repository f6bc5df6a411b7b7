/*
 * Runs in two phases: begin() blocks all input and fires the event, and waitForClick() attaches to
 * the button, raises it over the overlay and only then lets input through. One short-lived owner,
 * listening_, stands behind both the click listener and the scroll locks, so destroying it ends
 * them together. cleanUp() undoes whatever phase the step had reached.
 */
#include "ui/tutorial/button_step.h"

#include <stdexcept>
#include <utility>

#include "engine/scene/game.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "ui/tutorial/tutorial_view.h"

namespace vantorel {

DEFINE_COMPONENT(StepUIButtonClick)

namespace {

/// Otherwise a drag that begins on the button would scroll it out of sight.
void lockLists(const Object& button, const Mortal& owner) {
    // The walk starts at the button itself and goes up to the root, so nested lists are all
    // locked.
    for (const Object* object = &button; object; object = object->parent())
        if (auto* list = object->get<ScrollView>()) list->locks.take(owner);
}

}  // namespace

Routine StepUIButtonClick::play() {
    co_await begin();
    co_await waitForClick();
}

TimeWait StepUIButtonClick::begin() {
    state<Input>().locks.take(*this);
    event();
    return realSeconds(waitAtStart);
}

Routine StepUIButtonClick::waitForClick() {
    // Cleared first, or a click from an earlier run would complete this one at once.
    wasClicked_ = false;
    listening_ = std::make_unique<Mortal>();
    Object* button = nullptr;
    // A missing or disabled button throws before the canvas is added. The input lock from begin()
    // is then still held, and cleanUp() has to release it.
    try {
        button = &inputButton.need();
        AddListener(*button, *listening_, [this] { wasClicked_ = true; });
    } catch (const std::exception& error) {
        throw std::runtime_error(std::string("HintTime-AddListener Error Message: ") + error.what());
    }
    lockLists(*button, *listening_);
    lift_ = &button->add<Canvas>();
    lift_->order = TutorialView::LiftedOrder;
    showView(button);
    // Input opens last, when the listener and the overlay are both in place, so no tap can arrive
    // too early.
    state<Input>().locks.drop(*this);
    co_await untilDoneWith(*button, [this] { return wasClicked_; });
    OnStepComplete();
}

void StepUIButtonClick::AddListener(Object& button, const Mortal& owner, std::function<void()> clicked) {
    auto& clickable = button.need<Button>();
    // A disabled button could never be clicked, and the step would wait forever.
    if (!clickable.interactable) throw std::runtime_error("'" + button.path() + "' is disabled");
    clickable.click.add(owner, std::move(clicked));
}

void StepUIButtonClick::RemoveListener() {
    listening_.reset();
    // Emptying lift_ first lets this run again without destroying the canvas twice.
    if (const Ref<Canvas> lift = std::exchange(lift_, nullptr)) destroy(*lift);
}

void StepUIButtonClick::cleanUp() {
    state<Input>().locks.drop(*this);
    RemoveListener();
    TutorialStepWithView::cleanUp();
}

}  // namespace vantorel
