// The ids under which the ad network knows the game and its ad units.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// The ids of one platform, or the network's test ids. The high and medium units are reserved: no load uses them.
struct AdUnits {
    std::string appId, rewarded, rewardedHigh, rewardedMedium, interstitial, interstitialHigh, interstitialMedium,
        startInterstitial, appOpen, banner, adaptiveStartBanner, languageBanner, native;
    RECORD(AdUnits, appId, rewarded, rewardedHigh, rewardedMedium, interstitial, interstitialHigh, interstitialMedium,
           startInterstitial, appOpen, banner, adaptiveStartBanner, languageBanner, native)
};

struct AdUnitCatalogue {
    AdUnits android, ios, test;
    std::string appkeyAndroid, AppKeyiOS, TestAppKeyAndroid, TestAppKeyiOS;  // for ad mediation
    RECORD(AdUnitCatalogue, android, ios, test, appkeyAndroid, AppKeyiOS, TestAppKeyAndroid, TestAppKeyiOS)

    static const AdUnitCatalogue& get();
};

/// The ids that this device uses: state<AdsIDs>(). They are empty until the ads start.
struct AdsIDs {
    /// A tester's device gets the test ids unless its "AdToggle" or the tester panel's switch is set.
    static bool usesTestIds();
    void ChoosePlatformAD_IDs();

    std::string FinalAppID;
    std::string FinalIntertitialAdID, FinalVideoAdID;                 // the units of the latest loads
    std::vector<std::string> FinalIntertitialAdIDs, FinalVideoAdIDs;  // retries take these in turn
    std::string FinalAppOpenAdID, FinalAppOpenAdID_GameStart, FinalIntertitialStartAdID, FinalNativeAdID;
    std::string FinalBannerAdID, FinalAdaptiveBannerAdStartID, FinalLanguageBannerAdID;
    std::string FinalAppKey;  // IronSourceAdsProvider chooses it
};

}  // namespace vantorel
