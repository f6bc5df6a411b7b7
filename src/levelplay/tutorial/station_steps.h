// The tutorial steps in the kitchen.
#pragma once
#include <string>

#include "core/input_button.h"
#include "ui/tutorial/tutorial_step.h"

namespace vantorel {

/// Puts a dish on a station's first plate, and ends at once.
class AutoItemInPlate : public TutorialStep {
    COMPONENT_FROM(AutoItemInPlate, TutorialStep, nonAutoItemScript, animationName, itemCode)

    TutorialTarget nonAutoItemScript;
    std::string animationName, itemCode;  // the plate's state and the dish

protected:
    Routine play() override;
};

/// Makes one station tappable, and ends when the circle is tapped after the station has taken a tap.
class ItemClicked : public TutorialStepWithView {
    COMPONENT_FROM(ItemClicked, TutorialStepWithView, inputButton, upgradeItemSprite)

    TutorialTarget inputButton;
    TutorialTarget upgradeItemSprite;  // replaces inputButton, for a station with a tap handler for each upgrade level

protected:
    Routine play() override;
    void cleanUp() override;

    InputButton& showStation();
    Until untilTapped();

private:
    Ref<InputButton> station_;
    bool wasTapped_ = false;
};

/// First lets the station's food cook in a second. That food never burns.
class TimerItemClicked : public ItemClicked {
    COMPONENT_FROM(TimerItemClicked, ItemClicked, timerHolder)

    TutorialTarget timerHolder;  // where the cook timer is, if not inside the station

protected:
    Routine play() override;
};

/// Ends when the player has thrown the station's burnt food away.
class ItemClickedTwice : public TutorialStepWithView {
    COMPONENT_FROM(ItemClickedTwice, TutorialStepWithView, inputButton)
    ACTIONS(SetInputButton)

    TutorialTarget inputButton;

    void SetInputButton(Ref<InputButton> station) { inputButton = &station->object(); }

protected:
    Routine play() override;
    void cleanUp() override;

private:
    Ref<InputButton> station_;
};

}  // namespace vantorel
