// The analytics of the ad provider.
#pragma once
#include <string>

#include "ads_analytics/analytics/byte_brew_watch_ads.h"

namespace vantorel {

/// Sends the "WatchAds" event. A shown ad also sends an impression with its unit.
void reportAd(AdType, AdResultType, const std::string& button, const std::string& unit, AdProvider = AdProvider::Admob);
/// Returns whether the device has too little memory for another ad, and sends `issue` if so.
bool reportIfMemoryIsShort(const std::string& issue);

// These totals are kept and sent on iOS only.
void countAdImpression();
void countRewardedView();

}  // namespace vantorel
