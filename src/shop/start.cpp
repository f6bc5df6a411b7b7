/*
 * Sets up the shop for the run by calling the start function of one part after another.
 * startStore() comes before the calls that put packages, bundles and packs on sale, and the script
 * commands are added last. The player's country is looked up once here and again whenever MyDB
 * signals a reset.
 */
#include "shop/start.h"

#include "core/store/my_db.h"
#include "engine/scene/game.h"
#include "shop/candy/candy_store.h"
#include "shop/cart/offer_purchase_effect.h"
#include "shop/no_ads/no_ads_popup.h"
#include "shop/offers/offer_panel_script.h"
#include "shop/panel/package_panel_handler.h"
#include "shop/panel/purchase_panel_controller.h"
#include "shop/planner/auto_open_offer_controller.h"
#include "shop/prices/geo_country.h"
#include "shop/promo/panel_rope_pack_button_controller.h"
#include "shop/script_commands.h"
#include "shop/starter_packs/starter_pack_script.h"
#include "shop/store/start_store.h"
#include "shop/treasure/treasure_start.h"
#include "shop/vip/vip_offer_manager.h"

namespace vantorel {

void startShop() {
    startStore();
    provideCart();
    sellPackages();
    sellOfferBundles();
    openWaysIntoShop();
    startNoAds();
    startStarterPacks();
    startVip();
    startCandyStore();
    startEndlessTreasure();
    providePromoButton();
    planOffers();
    state<GeoCountry>().CountryFind();
    MyDB::wasReset().listen([] { state<GeoCountry>().CountryFind(); });
    addShopCommands();
}

}  // namespace vantorel
