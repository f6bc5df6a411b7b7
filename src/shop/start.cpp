#include "shop/start.h"

#include "shop/cart/offer_purchase_effect.h"
#include "shop/panel/package_panel_handler.h"
#include "shop/panel/purchase_panel_controller.h"
#include "shop/script_commands.h"
#include "shop/store/start_store.h"

namespace vantorel {

void startShop() {
    startStore();
    provideCart();
    sellPackages();
    openWaysIntoShop();
    addShopCommands();
}

}  // namespace vantorel
