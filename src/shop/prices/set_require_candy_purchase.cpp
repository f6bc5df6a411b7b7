/*
 * Works out the number at each enabling: with a giveReward of 10 it shows 4 when 4 are available,
 * and 10 when 25 are.
 */
#include "shop/prices/set_require_candy_purchase.h"

#include <algorithm>

#include "shop/panel/purchase_panel_controller.h"

namespace vantorel {

DEFINE_COMPONENT(SetRequireCandyPurchase)

void SetRequireCandyPurchase::onEnable() {
    const int available = PurchasePanelController::GetAvailableCandyForPurchase();
    candyObject->setActive(available > 0);
    candyCount->text = std::to_string(std::min(available, giveReward));
}

}  // namespace vantorel
