/*
 * Decides when the street's tutorials may run and points their button step at an area, using the
 * same affordableArea for both, so that a passed needsMoon condition has an area to show.
 */
#include "events/solo/build_up/buildup_event_tutorial.h"

#include "events/solo/build_up/buildup_event_build_area_controller.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventTutorialCondition)
DEFINE_COMPONENT(BuildupEventTutorialHandler)

bool BuildupEventTutorialCondition::IsConditionPassed() const {
    return needsMoon ? BuildupEventStreet::affordableArea() > 0 : BuildupEventStaticVariables::GetCurrentLevel() == 1;
}

void BuildupEventTutorialHandler::SetAreaTabButton(Ref<StepUIButtonClick> step) {
    constexpr float FocusSeconds = .8f;
    const int area = BuildupEventStreet::affordableArea();
    // The step keeps the button it had when nothing can be paid for.
    if (area == 0) return;
    auto& street = *BuildupEventBuildAreaController::Instance;
    // Areas count from 1 and thumbScripts from 0.
    step->inputButton = street.thumbScripts.at(size_t(area - 1))->needToUpgradeBox.get();
    street.focus(area, FocusSeconds);
}

}  // namespace vantorel
