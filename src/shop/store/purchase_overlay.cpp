#include "shop/store/purchase_overlay.h"

#include "core/services/purchases.h"
#include "engine/scene/game.h"
#include "shop/store/checkout_popup.h"

namespace vantorel {

DEFINE_COMPONENT(PurchaseOverlay)

void PurchaseOverlay::onUpdate(float) {
    const auto* checkout = builtPopup<CheckoutPopup>();
    screen->setActive(state<Purchases>().isBuying() && !(checkout && checkout->isOpen()));
}

}  // namespace vantorel
