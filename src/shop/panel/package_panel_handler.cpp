/*
 * Grants what the shop's cards sell and scrolls their list. A grant stores the rewards before
 * showing them; a pack is shown by the cart, a single item flies from the tapped button.
 */
#include "shop/panel/package_panel_handler.h"

#include <algorithm>

#include "accounts/cloud_save_keys.h"
#include "core/services/purchase_cart.h"
#include "core/services/purchases.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "rewards/claim.h"
#include "shop/panel/package_item.h"

namespace vantorel {

DEFINE_COMPONENT(PackagePanelHandler)

namespace {

std::vector<RewardDataType> grant(const PackageData& package, const Purchase& purchase) {
    const std::vector<RewardDataType> rewards = package.rewards(purchase.quantity);
    storePackage(rewards);
    if (package.isPack())
        service<PurchaseCart>().show(rewards, {});
    else
        showStored({.flyFrom = state<TappedPackage>().button}, rewards);
    return package.rewards();
}

}  // namespace

void PackagePanelHandler::SnapTo(const Object& card, float seconds) {
    const Object& content = *MyPackageScroller->content;
    // With content 2000 wide in a view of 800, the room is 1200. A card 300 from the content's
    // left edge gives 0.25; one at 1500 is clamped to 1. Content that fits has no room and stays
    // at 0, which also avoids dividing by zero.
    const float room = content.box().size().x - MyPackageScroller->object().box().size().x;
    const float left = content.world().inverse(card.worldPosition()).x + card.box().min.x - content.box().min.x;
    MyPackageScroller->scrollTo({room > 0 ? std::clamp(left / room, 0.f, 1.f) : 0, 0}, seconds);
}

void storePackage(const std::vector<RewardDataType>& rewards) {
    // Counts one per call, whatever the amounts are.
    SPrefs::SetInt(CloudSaveKeys::PurchaseCounter, SPrefs::GetInt(CloudSaveKeys::PurchaseCounter) + 1);
    for (const RewardDataType& reward : rewards) MyDB::SaveRewardData(reward.rewardType, reward.Amount);
}

void sellPackages() {
    // The grant keeps a reference into the shop's list, which must therefore outlive the
    // registration.
    for (const PackageData& package : shopCards().packages)
        state<Purchases>().add(package.product,
                               {.grant = [&package](const Purchase& bought) { return grant(package, bought); }});
}

}  // namespace vantorel
