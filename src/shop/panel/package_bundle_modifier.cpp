/*
 * Fills a shop card whenever it is enabled, from the card data and the store's entry for its
 * product, and starts the purchase on a tap. A product without card data leaves the card as it was
 * laid out.
 */
#include "shop/panel/package_bundle_modifier.h"

#include "core/services/purchases.h"
#include "engine/scene/game.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "shop/panel/package_item.h"
#include "shop/panel/package_panel_handler.h"
#include "shop/prices/discount_price_setter.h"
#include "ui/language/localization.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

DEFINE_COMPONENT(PackageBundleModifier)

void PackageBundleModifier::onEnable() {
    if (const PackageData* data = shopCards().find(product)) UpdatePackageData(*data);
}

void PackageBundleModifier::UpdatePackageData(const PackageData& data) {
    if (const StoreProduct* sold = service<Store>().find(product)) name->text = GetLocalizedString(sold->name);
    if (stage) stage->picture = inColours("panel_stage", data.colour);
    picture->picture = data.picture;
    // The first item has its own text, so the data must list at least one item.
    diamond->text = std::to_string(data.items.front().amount);
    for (size_t i = 0; i < boosters.size(); i++) {
        // Place i shows item i + 1. With three items and four places, the first two places show
        // items 1 and 2, and the others are hidden.
        const bool filled = i + 1 < data.items.size();
        boosters[i]->setActive(filled);
        if (!filled) continue;
        const PackageItem& item = data.items[i + 1];
        boosters[i]->need("Picture").need<Image>().picture =
            service<RewardCatalogue>().GetRewardSprite(item.GetRewardType());
        boosters[i]->need("Amount").need<Text>().text = "x" + std::to_string(item.amount);
    }
    object().getInChildren<SetInAppPrice>(true)->SetPriceText(product);
    if (auto* before = object().getInChildren<DiscountPriceSetter>(true)) before->show(product, data.discount);
}

void PackageBundleModifier::OnPurchaseButtonClicked() {
    // Recorded before buying, since the grant may let the diamonds fly from here.
    state<TappedPackage>().button = purchaseButton;
    state<Purchases>().buy(product);
}

}  // namespace vantorel
