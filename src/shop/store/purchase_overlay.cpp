/*
 * Covers the screen during an order, except while the checkout popup is open.
 */
#include "shop/store/purchase_overlay.h"

#include "core/services/purchases.h"
#include "engine/scene/game.h"
#include "shop/store/checkout_popup.h"

namespace vantorel {

DEFINE_COMPONENT(PurchaseOverlay)

void PurchaseOverlay::onUpdate(float) {
    constexpr double SignDelay = .3;
    const auto* checkout = builtPopup<CheckoutPopup>();
    const bool isWaiting = state<Purchases>().isBuying() && !(checkout && checkout->isOpen());
    const double now = gameClock().realTime;
    // Tested before the screen switches on, so the first waiting frame is the last to set this.
    if (!screen->active()) waitingSince_ = now;
    screen->setActive(isWaiting);
    sign->setActive(now > waitingSince_ + SignDelay);
}

}  // namespace vantorel
