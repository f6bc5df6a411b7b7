// Connects the tutorial that gives a free booster with the shop.
#pragma once
#include "engine/ui/button.h"
#include "ui/tutorial/button_step.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

/// A service that the shop provides. Boosters have the shop's numbers, which start at 3 for Instant Serve.
class BoosterShop {
public:
    virtual ~BoosterShop() = default;
    virtual bool exists() const { return false; }
    virtual bool wouldGive(int /*booster*/) const { return true; }  // false while the player has enough of it
    virtual void OpenPanel(int /*tab*/) {}
    virtual void EnableFreeButton(int /*booster*/) {}
    virtual Button* GetFreeButtonTransform(int /*booster*/) { return nullptr; }
    virtual Button* GetCloseButton() { return nullptr; }
    virtual void ScrollToBooster() {}
    virtual void EnableScrollView(bool) {}
};

class BoosterShopCondition : public BaseTutorialCondition {
    COMPONENT_FROM(BoosterShopCondition, BaseTutorialCondition, booster)

    int booster = 3;
    bool IsConditionPassed() const override;  // true when the game has the shop, and it would give this booster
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
