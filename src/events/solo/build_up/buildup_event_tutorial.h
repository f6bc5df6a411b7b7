// The tutorials of the build-up event's street. They are in the template events/build_up/screen.
#pragma once
#include "core/vantorel.h"
#include "ui/tutorial/button_step.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

class BuildupEventTutorialCondition : public BaseTutorialCondition {
    COMPONENT_FROM(BuildupEventTutorialCondition, BaseTutorialCondition, needsMoon)

    /// True: the player can pay for an area. False: the player has yet to win the first level.
    bool needsMoon = true;

    bool IsConditionPassed() const override;
};

class BuildupEventTutorialHandler : public Component {
    COMPONENT(BuildupEventTutorialHandler)
    ACTIONS(SetAreaTabButton)

    /// Lets a step point at the first area that the player can pay for, and brings it into view.
    void SetAreaTabButton(Ref<StepUIButtonClick> step);
};

}  // namespace vantorel
