#include "ads_analytics/ads/start_ads.h"

#include <utility>

#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/ads/house/house_network.h"
#include "ads_analytics/ads/scripted_network.h"

namespace vantorel {

void startAds() {
    const std::string name = AdNetworkName.get();
    if (name == "house") return startAds(std::make_unique<HouseNetwork>());
    if (name == "scripted") return startAds(std::make_unique<ScriptedNetwork>());
    if (name != "none") throw SettingError("there is no ad network '" + name + "'");
}

void startAds(std::unique_ptr<AdNetwork> network) {
    provide<AdsService>(std::make_unique<AdsProvider>(std::move(network)));
    state<GoogleMobileAdsConsentController>().start();
}

}  // namespace vantorel
