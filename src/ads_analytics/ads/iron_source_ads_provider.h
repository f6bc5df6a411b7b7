// The provider for the countries that the setting IsIronSourceCountry stands for. No source of ads is connected to it,
// so it never has an ad, and it answers every request with false.
#pragma once
#include <functional>
#include <string>

#include "ads_analytics/ads/ads_provider_base.h"
#include "ads_analytics/analytics/byte_brew_watch_ads.h"
#include "engine/scene/routine.h"

namespace vantorel {

class IronSourceAdsProvider : public AdsProviderBase {
public:
    IronSourceAdsProvider();  // chooses AdsIDs::FinalAppKey

    void LoadRewardedAd() override { NewLoadRewardedAd(true); }
    void WatchAdToGetReward(Ref<IAdRewardProvider>, std::function<void(bool)> started, WatchAdTypes) override;
    void LoadInterstitialAd(const std::string& type, std::function<void(bool)> loaded) override;
    void ShowInterstitialAd(std::function<void(bool shown)> ended) override;
    void HideBannerAd() override;

    // ---- for a source of ads to call
    Routine onSdkInitialized();
    void onRewardedAdLoadEnded(bool loaded);
    void onRewardedAdOpened(Ref<IAdRewardProvider> feature);
    /// Call it when the ad closes and when it reports its reward, in either order. The second call pays.
    void GiveRewardAfterCloseAndEarned();

private:
    void NewLoadRewardedAd(bool isNewRequest);
    Routine GiveAdWatchReward();
    void reportRewarded(AdResultType) const;

    Ref<IAdRewardProvider> adRewardProvider_;
    WatchAdTypes currentWatchAdType_ = WatchAdTypes::None;
    int rewardedAdRetryAttempt_ = 0;
    bool hasStoppedRetrying_ = false;
    int rewardCalls_ = 0;
};

}  // namespace vantorel
