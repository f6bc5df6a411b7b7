/*
 * Sells three fixed bundles and pays small rewards for watched ads. The functions that list a
 * bundle's contents serve both the panel's rows and the grant, so a change there reaches both. A
 * tap records its button and starts the purchase; the grant stores the contents first and then
 * lets them fly from that button. An ad's reward goes through claim instead.
 */
#include "shop/offers/offer_panel_script.h"

#include <vector>

#include "core/services/purchases.h"
#include "core/services/rewarded_ad.h"
#include "rewards/claim.h"
#include "shop/panel/package_panel_handler.h"

namespace vantorel {

DEFINE_COMPONENT(OfferPanelScript)

namespace {

using enum RewardType;
using Rewards = std::vector<RewardDataType>;

Rewards bundle1() {
    return {{Diamond, 100},
            {InstaCook, 1},
            {ExtraChanceCustomer, 1},
            {ExtraChanceTime, 1},
            {ExtraChanceThreeConstraint, 1}};
}
Rewards bundle2() {
    return {
        {Diamond, 700}, {ExtraChanceCustomer, 2}, {ExtraChanceTime, 2}, {ExtraChanceThreeConstraint, 2}, {NoBurn, 2}};
}
/// The candies may exceed what the candy store holds.
Rewards megaBundle() {
    return {{Diamond, 15000},
            {Coin, 100000},
            {ExtraChanceCustomer, 20},
            {CandyBooster, 20},
            {NoBurn, 20},
            {ExtraChanceTime, 20},
            {MagicBooster, 20},
            {TwoXCoin, 20},
            {InstaServe, 20},
            {ExtraChanceThreeConstraint, 20},
            {InstaCook, 20}};
}

// Takes the function rather than a list, and calls it when the purchase is granted. Storing comes
// before showing, because showStored presents what is already saved.
void sell(const std::string& product, Rewards (*contents)()) {
    state<Purchases>().add(product, {.grant = [contents](const Purchase&) {
                               storePackage(contents());
                               showStored({.flyFrom = state<TappedPackage>().button}, contents());
                               return contents();
                           }});
}

void buy(const std::string& product, Ref<Object> from) {
    // Set before buying, because the grant reads it to know where the rewards fly from.
    state<TappedPackage>().button = from;
    state<Purchases>().buy(product);
}

void payForAd(WatchAdTypes reason, RewardDataType reward, Ref<Object> from) {
    // The reward and the button are captured by value, as this call's parameters may be gone when
    // the ad ends.
    watchAdFor(reason, [reward, from] { claim({.flyFrom = from}, {reward}, NoMark); });
}

}  // namespace

void sellOfferBundles() {
    // These ids must match those in the buy methods below, or a purchase finds no grant.
    sell("offer_bundle_1", bundle1);
    sell("offer_bundle_2", bundle2);
    sell("offer_mega_bundle", megaBundle);
}

void OfferPanelScript::onWake() {
    // The rows must be in this order, and at least three of them: at() throws otherwise.
    contents.at(0)->show(bundle1());
    contents.at(1)->show(bundle2());
    contents.at(2)->show(megaBundle());
}

void OfferPanelScript::buyBundle1() { buy("offer_bundle_1", Bundle1Button); }
void OfferPanelScript::buyBundle2() { buy("offer_bundle_2", Bundle2Button); }
void OfferPanelScript::buyMegaBundle() { buy("offer_mega_bundle", MegaBundleButton); }

void OfferPanelScript::WatchAdSuccessDiamonds() {
    payForAd(WatchAdTypes::OfferPanelDiamondsReward, {Diamond, 5}, AdsButtonDiamonds);
}
void OfferPanelScript::WatchAdSuccessCoins() {
    payForAd(WatchAdTypes::OfferPanelCoinsReward, {Coin, 100}, AdsButtonCoin);
}
void OfferPanelScript::WatchAdSuccessMagicBooster() {
    payForAd(WatchAdTypes::OfferPanelMagicBoosterReward, {MagicBooster, 1}, AdsButtonMagic);
}

}  // namespace vantorel
