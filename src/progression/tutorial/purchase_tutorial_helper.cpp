/*
 * Leads the player through taking a free booster in the shop. InitializeView asks for the shop,
 * frees the booster and hands the shop's buttons to the two tutorial steps, so it has to run
 * before those steps need them. The other actions look the shop up when they are called and do
 * nothing if it isn't there.
 */
#include "progression/tutorial/purchase_tutorial_helper.h"

#include "core/store/my_db.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/start/my_booter_button.h"
#include "ui/top_panel_objects.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterShopCondition)
DEFINE_COMPONENT(PurchaseTutorialHelper)

namespace {

constexpr int BoosterTab = 2;

void giveButton(StepUIButtonClick& step, Button& button) {
    // The click target and the place that the view points at are set together, so that they can't
    // differ.
    step.inputButton = &button.object();
    step.viewData.pointAt(step.inputButton);
}

void setScrolling(bool on) {
    if (const auto& shop = BoosterPanelHandler::instance) shop->EnableScrollView(on);
}

}  // namespace

bool BoosterShopCondition::IsConditionPassed() const {
    const RewardType type = BoosterPanelHandler::rewardOf(BoosterPanelHandler::BoosterType(booster));
    // If the gift is 3, a stock of 2 passes and a stock of 3 doesn't.
    return MyDB::GetRewardData(type) < BoosterPanelHandler::HowMuchUserGet;
}

void PurchaseTutorialHelper::InitializeView(int BoosterIndex) {
    TopPanelObjects::shopWanted().raise(BoosterTab);
    if (!BoosterPanelHandler::instance) return;  // the step then finds no button, and the tutorial is skipped
    BoosterPanelHandler& shop = *BoosterPanelHandler::instance;
    shop.EnableFreeButton(BoosterIndex);
    if (scrollToButton) shop.ScrollToBooster();
    giveButton(*freeButton_TutorialView, *shop.GetFreeButtonTransform(BoosterIndex));
    // Without a close button in the shop, the closing step keeps the button it already has.
    if (Button* close = shop.GetCloseButton()) giveButton(*closeButton_TutorialView, *close);
}

void PurchaseTutorialHelper::SetOnSkipEvent(int BoosterIndex) {
    t->OnSkipBtnClick.add([BoosterIndex] {
        // The shop is looked up at the moment of the skip, because it may have gone since the
        // listener was added.
        if (const auto& shop = BoosterPanelHandler::instance) shop->GetFreeButtonTransform(BoosterIndex)->tapped();
    });
}

void PurchaseTutorialHelper::EnableScroll() { setScrolling(true); }
void PurchaseTutorialHelper::DisableScroll() { setScrolling(false); }

void PurchaseTutorialHelper::ShowUnlockBoosterEffect(float timeAfterStart) {
    afterReal(*this, timeAfterStart, [this] {
        if (BoosterM.isSet()) BoosterM.need<MyBooterButton>().Initialize(false);
    });
}

}  // namespace vantorel
