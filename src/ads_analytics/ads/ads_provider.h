// Loads and shows the ads of an AdNetwork, and decides whether a rewarded ad has earned its reward.
// Features reach it as service<AdsService>(). Every callback that it accepts is called exactly once, with one
// exception: a request for a rewarded ad is ignored within 0.3 s of the previous one.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ads_analytics/ads/ad_network.h"
#include "ads_analytics/ads/ad_placements.h"
#include "ads_analytics/ads/ad_reports.h"
#include "ads_analytics/ads/ads_provider_base.h"
#include "engine/base/date.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<float> AdLoadTimeout("ads.loadTimeout", 30,
                                          "Real seconds until a load of an ad counts as failed.");

class AdsProvider : public AdsProviderBase {
public:
    static inline Ref<AdsProvider> Instance;  // null in a run without an ad network

    explicit AdsProvider(std::unique_ptr<AdNetwork>);
    AdNetwork& network() const { return *network_; }

    /// Starts the network after a short delay. The consent controller calls it once the player has been asked.
    void MobileAdsInitialize();
    /// Waits for the remote configuration, and then loads the banner and the app-open ad of the game's start.
    void WaitAndCalled();
    bool IsInitilized() const override { return isInitialized_; }
    bool IsShowingAds() const override { return bool(onScreen_); }

    // ---- rewarded_ads.cpp
    void LoadRewardedAd() override;
    bool IsRewardedVideoAdReady() const override { return bool(rewardedAd_); }
    void WatchAdToGetReward(Ref<IAdRewardProvider>, std::function<void(bool)> started, WatchAdTypes) override;

    // ---- interstitial_ads.cpp
    bool CanShow_InterstitialAd() const override { return interstitialAd_ && WantToShowAd(); }
    void LoadInterstitialAd(const std::string& type, std::function<void(bool)> loaded) override;
    void ShowInterstitialAd(std::function<void(bool shown)> ended) override;
    void ReloadIntertitialAd() { LoadInterstitialAd(currentIntertitialAdType_, {}); }

    // ---- app_open_ads.cpp
    bool IsAppOpenAdReady() const { return bool(appOpenAd_); }
    bool IsAppOpenAdAvailable() const;  // ready, not expired, and allowed for this player now
    static bool IsAppOpenAdUnlock();    // the player has completed enough levels
    /// True once the load at the game's start has ended, even if it failed.
    bool isAppOpenAdLoaded() const override { return isFirstAppOpenLoaded_; }
    void LoadAppOpenAd();
    /// If an app-open ad is already on the screen, `closed` waits for that one.
    void ShowAppOpenAd(std::function<void()> closed) override;

    // ---- start_banner.cpp. One banner serves every placement.
    enum class BannerStatus { NotLoaded, Loaded, Failed };
    void ShowBannerAd(BannerAdPoss, BannerSize, const std::string& placement) override;
    void ShowBannerStartAd(bool forced, BannerAdPoss) override;
    void HideFirstBannerAd() override;
    void DestroyBannerStartAd();
    void SetFirstBannerPosition(AdPosition);  // moves the banner if it is on the screen
    static AdPosition GetAdPosition(BannerAdPoss);
    /// Also true while the first load has yet to begin.
    bool isBannerStartAdLoadRunning() const override { return !hasStartedUp_ || bannerLoadTimeout_.running(); }
    bool IsLastStartBannerShowing() const override { return isBannerAdRunning_; }
    BannerStatus StartBannerAdStatus() const { return bannerStatus_; }
    static bool canShowBannerAd();  // online, allowed by the remote configuration, and "no ads" is not owned
    std::optional<AdPosition> bannerOnScreen() const { return bannerOnScreen_; }  // empty while it is hidden
    BannedAdPopupTypes GetBannedAdPopupTypes() const;  // BannerPlacement as a value; None while offline
    std::string BannerPlacement = "Initial";

private:
    using Ad = std::shared_ptr<FullScreenAd>;
    static constexpr int LoadAttemptsPerUnit = 3;

    static const std::string& unitFor(const std::vector<std::string>& units, int attempt);

    void InitMobileAds();
    Routine finishStartUp();
    /// Calls back once: with the network's answer, or with an error when the load times out.
    void load(AdFormat, const std::string& unit, AdNetwork::Loaded);
    /// Stops the game's time and sound while the ad is on the screen.
    void show(const Ad&, std::function<void(bool shown)> ended);
    /// Reports the opening, clicks and revenue of a rewarded ad or an interstitial.
    void reportShow(FullScreenAd&, AdType);
    void report(AdType, AdResultType) const;

    void showRewardedAd(Ref<IAdRewardProvider>);
    Routine grantReward(Ref<IAdRewardProvider>);
    Routine loadRewardedAdWhenOnline();
    void rewardedAdLoaded(Ad, const std::string& error);

    void interstitialLoaded(Ad, const std::string& error);
    void retryInterstitialLater();

    void ShowGameStartOpenAppAD_AfterLoadingComplete();
    void appOpenAdLoaded(Ad, const std::string& error);

    bool hasFreshBanner() const;
    std::string whyNoBannerLoad() const;
    void LoadStartBannerAd();
    void bannerLoaded(const std::string& error);

    std::unique_ptr<AdNetwork> network_;
    bool isInitialized_ = false, hasStartedUp_ = false;
    Routine startUpWait_;
    double extraTime_ = 0;  // the real time before which the start-up doesn't end
    Ad onScreen_;
    Ad rewardedAd_, interstitialAd_, appOpenAd_;  // loaded and not shown yet

    WatchAdTypes currentWatchAdType_ = WatchAdTypes::None;
    int rewardedAdRetryAttempt_ = 0;
    bool isRewardedAdLoading_ = false;
    Routine waitingForNetwork_;  // runs from a request for a rewarded ad until the device is online again
    int pendingGrants_ = 0;

    std::string currentIntertitialAdType_ = "Initial";
    int interstitialAdRetryAttempt_ = 0;
    bool isInterstitialAdLoading_ = false;
    Routine interstitialRetry_;

    bool isAppOpenLoading_ = false, isAppOpenShowing_ = false;
    bool isFirstAppOpenRequested_ = false, isFirstAppOpenLoaded_ = false;
    Date appOpenExpiry_;
    std::vector<std::function<void()>> appOpenCloseCallbacks_;

    std::unique_ptr<BannerView> banner_;
    BannerStatus bannerStatus_ = BannerStatus::NotLoaded;
    Date bannerExpiry_;
    Routine bannerLoadTimeout_;       // runs while the banner loads
    bool isBannerAdRunning_ = false;  // a placement wants the banner, at bannerPosition_
    BannerAdPoss bannerPosition_ = BannerAdPoss::Bottom;
    std::optional<AdPosition> bannerOnScreen_;
};

}  // namespace vantorel
