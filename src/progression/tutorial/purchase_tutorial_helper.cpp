#include "progression/tutorial/purchase_tutorial_helper.h"

#include "core/service.h"
#include "progression/start/my_booter_button.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterShopCondition)
DEFINE_COMPONENT(PurchaseTutorialHelper)

namespace {

constexpr int BoosterTab = 2;

void giveButton(StepUIButtonClick& step, Button* button) {
    step.inputButton = button ? &button->object() : nullptr;
    step.viewData.pointAt(step.inputButton);
}

}  // namespace

bool BoosterShopCondition::IsConditionPassed() const {
    return service<BoosterShop>().exists() && service<BoosterShop>().wouldGive(booster);
}

void PurchaseTutorialHelper::InitializeView(int BoosterIndex) {
    auto& shop = service<BoosterShop>();
    shop.OpenPanel(BoosterTab);
    shop.EnableFreeButton(BoosterIndex);
    if (scrollToButton) shop.ScrollToBooster();
    giveButton(*freeButton_TutorialView, shop.GetFreeButtonTransform(BoosterIndex));
    giveButton(*closeButton_TutorialView, shop.GetCloseButton());
}

void PurchaseTutorialHelper::SetOnSkipEvent(int BoosterIndex) {
    t->OnSkipBtnClick.add([BoosterIndex] {
        if (Button* free = service<BoosterShop>().GetFreeButtonTransform(BoosterIndex)) free->tapped();
    });
}

void PurchaseTutorialHelper::EnableScroll() { service<BoosterShop>().EnableScrollView(true); }
void PurchaseTutorialHelper::DisableScroll() { service<BoosterShop>().EnableScrollView(false); }

void PurchaseTutorialHelper::ShowUnlockBoosterEffect(float timeAfterStart) {
    afterReal(*this, timeAfterStart, [this] {
        if (BoosterM.isSet()) BoosterM.need<MyBooterButton>().Initialize(false);
    });
}

}  // namespace vantorel
