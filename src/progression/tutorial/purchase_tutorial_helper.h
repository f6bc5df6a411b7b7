// Connects the tutorial that gives a free booster with the shop.
#pragma once
#include "engine/ui/button.h"
#include "ui/tutorial/button_step.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// Passes while the player has too few of the booster for the shop's gift. Boosters have the shop's numbers.
class BoosterShopCondition : public BaseTutorialCondition {
    COMPONENT_FROM(BoosterShopCondition, BaseTutorialCondition, booster)

    int booster = 3;  // Instant Serve
    bool IsConditionPassed() const override;
};

/// The tutorial's events call its actions.
class PurchaseTutorialHelper : public Component {
    COMPONENT(PurchaseTutorialHelper, freeButton_TutorialView, closeButton_TutorialView, t, scrollToButton, BoosterM)
    ACTIONS(InitializeView, SetOnSkipEvent, EnableScroll, DisableScroll, ShowUnlockBoosterEffect)

    Ref<StepUIButtonClick> freeButton_TutorialView, closeButton_TutorialView;
    Ref<Tutorial> t;
    bool scrollToButton = false;
    TutorialTarget BoosterM;  // a MyBooterButton to refresh

    /// Opens the shop, makes the booster free, and gives the two steps their buttons.
    void InitializeView(int BoosterIndex);
    /// Makes a skip take the free booster too.
    void SetOnSkipEvent(int BoosterIndex);
    void EnableScroll();
    void DisableScroll();
    void ShowUnlockBoosterEffect(float timeAfterStart);
};

}  // namespace vantorel
