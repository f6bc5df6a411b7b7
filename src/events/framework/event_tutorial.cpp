/*
 * Ties a tutorial to a timed event: it may play only while the event runs and has a button, and is
 * skipped as soon as that stops being true.
 */
#include "events/framework/event_tutorial.h"

#include "engine/scene/world.h"
#include "events/framework/common_event_timer.h"
#include "events/framework/event_ui_button.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(EventTutorial)

bool EventTutorial::IsConditionPassed() const {
    const TimedEvent* timed = timedEvent(event);
    return timed && timed->isRunning() && timed->button();
}

void EventTutorial::onUpdate(float) {
    auto& tutorial = object().need<Tutorial>();
    if (tutorial.isPlaying() && !IsConditionPassed()) tutorial.OnSkip();
}

void EventTutorial::ActionForFirstTutorialStep() {
    TimedEvent* timed = timedEvent(event);
    if (!timed || !timed->button()) return;
    // Event buttons have orders from 100 up, so 0 puts this one before them.
    timed->button()->place->order = 0;
    if (auto* column = timed->button()->object().getInParents<SideColumn>()) column->view->scrollTo({});
    if (auto* truckEvent = dynamic_cast<TruckEvent*>(timed)) truckEvent->ClaimFreshUnlock();
}

void queueEventTutorial() {
    if (!TutorialManager::instance) return;
    for (const EventTutorial* condition : world().scene().allInChildren<EventTutorial>()) {
        // Checked before each Init, so the loop stops once a tutorial is available and leaves the
        // rest for a later call.
        if (TutorialManager::instance->IsTutorialAvailable()) return;
        TutorialManager::instance->Init({&condition->object().need<Tutorial>()});
    }
}

}  // namespace vantorel
