// Chooses the run's ad network and starts the ads.
#pragma once
#include <memory>
#include <string>

#include "ads_analytics/ads/ad_network.h"
#include "engine/scene/setting.h"

namespace vantorel {

/// Tests and scripts have no ads unless they ask for them. The game's window uses "house" unless this is overridden.
inline const Setting<std::string> AdNetworkName("ads.network", "none", "The ad network: house, scripted or none.");

/// Starts the ads on the network that the setting names. Throws SettingError for an unknown name.
void startAds();
/// Provides AdsService on this network, and begins to ask for consent. Call it once in a run.
void startAds(std::unique_ptr<AdNetwork>);

}  // namespace vantorel
