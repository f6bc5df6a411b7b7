/*
 * Sells the removal of ads, alone or with rewards, and decides when the offer opens by itself.
 * startNoAds registers both products and the listeners. An interstitial sets IsAutoOpenActive, and
 * the arrival queue reads it through HasAutoOpen. Opening the popup or loading the gameplay scene
 * clears it again.
 */
#include "shop/no_ads/no_ads_popup.h"

#include <utility>
#include <vector>

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/level_complete_ads.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/services/promo_button.h"
#include "core/services/purchases.h"
#include "core/session/player_state.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/loading/scenes.h"
#include "rewards/claim.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(NoAdsPopupController)
DEFINE_COMPONENT(NoAdsButton)

namespace {

constexpr const char *Product = "no_ads", *BundleProduct = "no_ads_bundle";

struct Bundle {
    std::vector<RewardDataType> giveRewards;
    RECORD(Bundle, giveRewards)
};
// Both the popup's row and the grant read this list, so what is shown is what is paid.
const std::vector<RewardDataType>& bundle() { return resource<Bundle>("shop/no_ads_bundle").giveRewards; }

/// The run's memory of interstitials.
struct NoAdsOffer {
    bool IsAutoOpenActive = false;
};

void switchAdsOff() { SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 1); }

void hideBanners() {
    GameUtilities::HideBannerAD();
    GameUtilities::HideStartBannerAD();
}

// The popup may not have been built when a purchase is granted, so it is closed only if it exists.
void finishPurchase() {
    if (auto* popup = builtPopup<NoAdsPopupController>()) popup->ClosePanel();
    ToastMessageController::ShowToastMessage(translatable("Purchase Successfully Completed!"));
}

std::vector<RewardDataType> grant(const Purchase&) {
    switchAdsOff();
    hideBanners();
    finishPurchase();
    // This product pays no rewards, so the list is empty.
    return {};
}

std::vector<RewardDataType> grantBundle(const Purchase&) {
    // Switching the ads off is handed to claim together with the rewards. The popup closes and the
    // toast appears only when the returned signal is raised.
    const auto shown =
        claim({.header = translatable("No Ads Rewards!"), .box = RewardBoxType::None}, bundle(), switchAdsOff);
    hideBanners();
    shown->listen(finishPurchase);
    return bundle();
}

}  // namespace

bool NoAdsPopupController::HasAutoOpen() { return IsUnlocked() && playerState<NoAdsOffer>().IsAutoOpenActive; }
bool NoAdsPopupController::IsUnlocked() { return !GameUtilities::IsPurchasedNoAds(); }

void NoAdsPopupController::OpenPopup() {
    if (IsUnlocked())
        OpenPanel();
    else
        ToastMessageController::ShowToastMessage(translatable("Already Purchased!"));
}

void NoAdsPopupController::onOpening() {
    // NoAdsButton requires this key, so opening the popup also lets the button appear from now on.
    SPrefs::SetBool(AdKeys::isAdShowedKey, true);
    // Without this, the popup would open by itself again on the next arrival, although no further
    // ad was shown.
    playerState<NoAdsOffer>().IsAutoOpenActive = false;
    bundleRewards->show(bundle());
    service<PromoButton>().show(*promo, [this] { ClosePanel(); });
}

void NoAdsPopupController::Buy() { state<Purchases>().buy(Product); }
void NoAdsPopupController::buyBundle() { state<Purchases>().buy(BundleProduct); }

void NoAdsButton::onUpdate(float) {
    // Asked anew on each update, so the button follows a purchase or a lost connection without
    // listening to either.
    button->setActive(NoAdsPopupController::IsUnlocked() && SPrefs::GetBool(AdKeys::isAdShowedKey) &&
                      !InternetConnection::IsInternetOff());
}

void startNoAds() {
    // Both products share this check: whoever has no ads, by either purchase, owns both.
    const auto isOwned = GameUtilities::IsPurchasedNoAds;
    state<Purchases>().add(Product, {.grant = grant, .isOwned = isOwned});
    state<Purchases>().add(BundleProduct, {.grant = grantBundle, .isOwned = isOwned});

    const auto offer = [] { playerState<NoAdsOffer>().IsAutoOpenActive = true; };
    state<LevelCompleteAds>().interstitialOpens.listen(offer);  // the map may load while the ad is showing
    state<LevelCompleteAds>().interstitialClosed.listen(offer);
    state<Scenes>().loaded.listen([](const std::string& scene) {
        // An ad seen before this level no longer counts; only one from now on can open the offer.
        if (scene == "gameplay") playerState<NoAdsOffer>().IsAutoOpenActive = false;
    });
    state<ArrivalPanels>().addPopup<NoAdsPopupController>(ArrivalPlace::NoAdsOffer, NoAdsPopupController::HasAutoOpen);
}

}  // namespace vantorel
