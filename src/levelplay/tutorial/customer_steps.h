// The tutorial steps that send customers to the counter or point at one.
#pragma once
#include <vector>

#include "levelplay/customers/customer_master.h"
#include "ui/tutorial/button_step.h"
#include "ui/tutorial/tap_steps.h"

namespace vantorel {

/// Puts the second circle, if the data asks for one, on the order of the customer whom a tutorial has sent last.
void circleCurrentCustomer(TutorialViewData&);

/// Sends a customer, whose patience waits for the tutorial, and ends when the customer stands at the counter.
class GenerateSingleCustomer : public TutorialStep {
    COMPONENT_FROM(GenerateSingleCustomer, TutorialStep, orderIndex, walksIn)

    int orderIndex = 0;    // among the level's orders, from 0
    bool walksIn = false;  // true: the customer sets out, and the step ends at once

protected:
    Routine play() override;
};

/// Sends the level's first customers at once. The interface is locked until the next step.
class GenerateMultipleCustomer : public TutorialStep {
    COMPONENT_FROM(GenerateMultipleCustomer, TutorialStep, customerCount, dropFiller)
    ACTIONS(OnSkipBtnClickForBoosterHints)

    int customerCount = 0;
    bool dropFiller = false;  // they come with little patience

    void OnSkipBtnClickForBoosterHints();  // gives them their patience back

protected:
    Routine play() override;
    void cleanUp() override;

private:
    std::vector<Ref<CustomerMaster>> Used;
};

class WaitForTapStepCustomer : public WaitForTapStep {
    COMPONENT_FROM(WaitForTapStepCustomer, WaitForTapStep)

protected:
    Routine play() override;
};

/// A tap on the circle pauses the level.
class PauseBtnClickStep : public TutorialStepWithView {
    COMPONENT_FROM(PauseBtnClickStep, TutorialStepWithView)

protected:
    Routine play() override;
};

/// Waits for a ButtonClickEvent instead of a Button. Its second circle goes on the order of the first customer.
class StepUIButtonClickEvent : public StepUIButtonClick {
    COMPONENT_FROM(StepUIButtonClickEvent, StepUIButtonClick)

protected:
    Routine play() override;
    void AddListener(Object& button, const Mortal& owner, std::function<void()> clicked) override;
};

}  // namespace vantorel
