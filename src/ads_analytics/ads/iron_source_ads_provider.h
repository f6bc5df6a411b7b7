// The provider for the countries that the setting IsIronSourceCountry stands for. No source of ads is connected to it,
// so it never has an ad, and it answers every request with false.
#pragma once
#include <functional>
#include <string>

#include "ads_analytics/ads/ads_provider_base.h"
#include "ads_analytics/analytics/byte_brew_watch_ads.h"

namespace vantorel {

class IronSourceAdsProvider : public AdsProviderBase {
public:
    IronSourceAdsProvider();  // chooses AdsIDs::FinalAppKey

    void LoadRewardedAd() override { NewLoadRewardedAd(); }
    void WatchAdToGetReward(Ref<IAdRewardProvider>, std::function<void(bool)> started, WatchAdTypes) override;
    void LoadInterstitialAd(const std::string& type, std::function<void(bool)> loaded) override;
    void ShowInterstitialAd(std::function<void(bool shown)> ended) override;
    void HideBannerAd() override;

private:
    void NewLoadRewardedAd();
    void reportRewarded(AdResultType) const;

    WatchAdTypes currentWatchAdType_ = WatchAdTypes::None;
};

}  // namespace vantorel
