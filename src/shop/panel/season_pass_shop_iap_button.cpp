/*
 * Fills the shop card of the main season pass from the pass itself and leads from there to the
 * popup that sells it. The shop closes first, then that popup opens.
 */
#include "shop/panel/season_pass_shop_iap_button.h"

#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"
#include "shop/panel/purchase_panel_controller.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassShopIAPButton)

void SeasonPassShopIAPButton::onWake() {
    // SetUI may hide the card, and this listener calls it again to bring the card back.
    mainPass().changed.listen(*this, [this] { SetUI(); });
    SetUI();
}

void SeasonPassShopIAPButton::SetUI() {
    name->text = mainPass().GetPassName();
    stage->picture = inColours("panel_stage", mainPass().look().frame);
    picture->picture = mainPass().look().picture;
    passIAPPriceText->SetPriceText(mainPass().data.product);
    object().setActive(mainPass().CanPurchaseSeasonPass());
}

void SeasonPassShopIAPButton::OnButtonClick_ActivatePass() {
    PurchasePanelController::instance->ClosePanel();
    openSeasonPassPurchase(mainPass());
}

}  // namespace vantorel
