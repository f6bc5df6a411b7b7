/*
 * Builds the ad network that the setting names and puts a provider on top of it. Where
 * IsIronSourceCountry is set, that provider is only kept alive, and a second one becomes the
 * AdsService. Consent is started last, after the service, the interstitials and the start popup's
 * sign are set up.
 */
#include "ads_analytics/ads/start_ads.h"

#include <utility>

#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/ads/house/house_network.h"
#include "ads_analytics/ads/iron_source_ads_provider.h"
#include "ads_analytics/ads/level_complete_ads.h"
#include "ads_analytics/ads/map_interstitials.h"
#include "ads_analytics/ads/replay/congrats_watch_ad_play_panel.h"
#include "ads_analytics/ads/scripted_network.h"

namespace vantorel {
namespace {

/// Keeps the first provider while the second one serves, because its network shows the consent forms.
struct IdleProvider {
    std::unique_ptr<AdsProvider> provider;
};

void provideWithPacing(std::unique_ptr<AdsProviderBase> provider) {
    // Pacing gets the provider before the pointer is moved away. The move doesn't relocate the
    // object, so the reference stays good.
    state<LevelCompleteAds>().start(*provider);
    provide<AdsService>(std::move(provider));
}

}  // namespace

void startAds() {
    const std::string name = AdNetworkName.get();
    if (name == "house") return startAds(std::make_unique<HouseNetwork>());
    if (name == "scripted") return startAds(std::make_unique<ScriptedNetwork>());
    // With "none" the function simply ends, and no AdsService is provided here.
    if (name != "none") throw SettingError("there is no ad network '" + name + "'");
}

void startAds(std::unique_ptr<AdNetwork> network) {
    auto first = std::make_unique<AdsProvider>(std::move(network));
    if (IsIronSourceCountry.get()) {
        state<IdleProvider>().provider = std::move(first);
        provideWithPacing(std::make_unique<IronSourceAdsProvider>());
    } else {
        provideWithPacing(std::move(first));
    }
    showInterstitialsBetweenPopups();
    CongratsWatchAdPlayPanel::addToStartPopup();
    state<GoogleMobileAdsConsentController>().start();
}

}  // namespace vantorel
