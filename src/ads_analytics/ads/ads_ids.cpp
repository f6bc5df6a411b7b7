/*
 * Picks one set of ad unit ids for the device and copies it into the shared AdsIDs state, from
 * which the loads and reports read.
 */
#include "ads_analytics/ads/ads_ids.h"

#include "ads_analytics/ad_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/platform.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"

namespace vantorel {

const AdUnitCatalogue& AdUnitCatalogue::get() { return resource<AdUnitCatalogue>("ads_analytics/ads/units"); }

// All three conditions must hold: a tester with AdToggle at 1 gets the live ids.
bool AdsIDs::usesTestIds() {
    return CheckQNL_STORE::IsTester() && SPrefs::GetInt(AdKeys::AdToggle) == 0 && !CheckQNL_STORE::isAdToggleOn();
}

void AdsIDs::ChoosePlatformAD_IDs() {
    const AdUnitCatalogue& all = AdUnitCatalogue::get();
    // The test ids win over the platform, and any system other than iOS falls back to the Android
    // ids.
    const AdUnits& units = usesTestIds()                                ? all.test
                           : platform().system == Platform::System::iOS ? all.ios
                                                                        : all.android;
    FinalAppID = units.appId;
    FinalVideoAdID = units.rewarded;
    // With a single entry, each retry asks for the same unit.
    FinalVideoAdIDs = {units.rewarded};
    FinalIntertitialAdID = units.interstitial;
    FinalIntertitialAdIDs = {units.interstitial};
    FinalIntertitialStartAdID = units.startInterstitial;
    FinalAppOpenAdID = FinalAppOpenAdID_GameStart = units.appOpen;
    FinalNativeAdID = units.native;
    FinalBannerAdID = units.banner;
    FinalAdaptiveBannerAdStartID = units.adaptiveStartBanner;
    FinalLanguageBannerAdID = units.languageBanner;
}

}  // namespace vantorel
