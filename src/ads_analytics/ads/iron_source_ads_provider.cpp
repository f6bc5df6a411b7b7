/*
 * Answers requests for ads with false, while keeping the reports and log messages of a real
 * provider. The constructor picks the app key, and the reports of rewarded ads carry it together
 * with the type of the last accepted request. Loading a rewarded ad writes only to the log, so no
 * state waits for a result.
 */
#include "ads_analytics/ads/iron_source_ads_provider.h"

#include "ads_analytics/ads/ad_reports.h"
#include "ads_analytics/ads/ads_ids.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/platform.h"

namespace vantorel {
namespace {

const std::string& appKeyOfDevice() {
    const AdUnitCatalogue& keys = AdUnitCatalogue::get();
    const bool isTest = AdsIDs::usesTestIds();
    if (platform().system == Platform::System::iOS) return isTest ? keys.TestAppKeyiOS : keys.AppKeyiOS;
    // A system that is neither iOS nor Android, such as a desktop, gets the Android test key even
    // when test ids are off.
    return isTest || platform().system != Platform::System::Android ? keys.TestAppKeyAndroid : keys.appkeyAndroid;
}

}  // namespace

IronSourceAdsProvider::IronSourceAdsProvider() { state<AdsIDs>().FinalAppKey = appKeyOfDevice(); }

void IronSourceAdsProvider::reportRewarded(AdResultType result) const {
    reportAd(AdType::RewardedVideo, result, nameOf(currentWatchAdType_), state<AdsIDs>().FinalAppKey,
             AdProvider::IronSource);
}

// ---- rewarded ads

void IronSourceAdsProvider::WatchAdToGetReward(Ref<IAdRewardProvider>, std::function<void(bool)> started,
                                               WatchAdTypes type) {
    if (!acceptsRequest()) return;
    // The type must be stored before the first report, because reportRewarded reads it.
    currentWatchAdType_ = type;
    reportRewarded(AdResultType::AdButtonClick);
    // The connection is checked once, so that the reports of one request agree. Online they are
    // AdButtonClick and ShowFailed; offline they are AdButtonClick and, after the answer,
    // AdFailedShow.
    const bool isOffline = InternetConnection::IsInternetOff();
    if (!isOffline) reportRewarded(AdResultType::ShowFailed);
    explainMissingAd();
    answer(started, false);
    if (isOffline) return reportRewarded(AdResultType::AdFailedShow);
    DebugClass::DebugNormalMessage("AdsNotReady");
    NewLoadRewardedAd();
}

void IronSourceAdsProvider::NewLoadRewardedAd() {
    const bool isOnline = !InternetConnection::IsInternetOff();
    DebugClass::DebugNormalMessage(std::string("RewardedAd : Adloading 1: ") + (isOnline ? "True" : "False"));
    if (!isOnline) return;
    DebugClass::DebugNormalMessage("RewardedAd : Adloading 2: False");
    DebugClass::DebugNormalMessage("RewardedAd : Adloading 3");
}

// ---- interstitials and banners

void IronSourceAdsProvider::LoadInterstitialAd(const std::string& type, std::function<void(bool)> loaded) {
    DebugClass::DebugNormalMessage("IronSource: LoadInitertitialAds1: " + type);
    // The branches differ only in the message they log, and the answer below is false for each.
    // The memory check runs only when online.
    if (InternetConnection::IsInternetOff())
        DebugClass::DebugNormalMessage("IronSource: LoadInitertitialAds: offline");
    else if (reportIfMemoryIsShort("Load Intertitial Ad: " + type))
        DebugClass::DebugNormalMessage("IronSource: LoadInitertitialAds5: " + type);
    else
        DebugClass::DebugNormalMessage("IronSource: LoadInitertitialAds6: " + type);
    answer(loaded, false);
}

void IronSourceAdsProvider::ShowInterstitialAd(std::function<void(bool)> ended) {
    // The caller is answered within the call, so it must be ready for that before it asks.
    answer(ended, false, "ShowInterstitialAd OnClosed Action Error");
}

void IronSourceAdsProvider::HideBannerAd() { DebugClass::DebugNormalMessage("BannerAd Hide"); }

}  // namespace vantorel
