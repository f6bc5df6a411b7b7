// The interface to the ads. The default implementation shows no ads and calls every callback immediately.
#pragma once
#include <functional>
#include <string>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/data/describe.h"

namespace vantorel {

/// Why a rewarded ad is watched.
ENUM(WatchAdTypes, NewDailyTask, RefreshDailyTask, CandyStoreHourDecrease, OfferPanelDiamondsReward,
     OfferPanelCoinsReward, OfferPanelMagicBoosterReward, EnergyRefill, WatchAdLevelComplete, ExtraChance, SortOnCoins,
     SortOnDiamonds, DiamondAds, MysteryBoxRewards, LetUsHelpBooster, PickYouPlateEventContinue, RedChestWatchAdReward,
     FreeRewardPanelWatchAD, EndlessTreasureWatchAds, DailyRewardWatchAd, WelcomeBackWatchAd, UpdateWatchAd,
     WatchAdTruckCompleted, UpgradeCoinWatchAd, MiniGameTryAgain, Initial, Bubble, None)

ENUM(BannerAdPoss, CenterLeft, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight, Center, CenterRight)
enum class BannerSize { Standard, MediumRectangle };

/// Rewards the player for an ad. The reward is lost if the provider is destroyed first, so a panel that pays calls
/// `watchAdFor` (rewarded_ad.h) instead of implementing this.
class IAdRewardProvider {
public:
    virtual ~IAdRewardProvider() = default;
    virtual void WatchAds() = 0;           // requests the ad; the button calls it
    virtual void GiveAdWatchReward() = 0;  // called only when the player has earned the reward
};

class AdsService {
public:
    virtual ~AdsService() = default;
    virtual bool IsInitilized() const { return true; }
    virtual bool IsShowingAds() const { return false; }  // a full-screen ad is showing

    // ---- rewarded ads. `started` is called with whether an ad is now showing.
    virtual void LoadRewardedAd() {}
    virtual bool IsRewardedVideoAdReady() const { return false; }
    virtual void WatchAdToGetReward(Ref<IAdRewardProvider>, std::function<void(bool)> started, WatchAdTypes) {
        if (started) started(false);
    }

    // ---- interstitials
    std::string intertitialAdType;  // the placement of the next one
    virtual bool CanShow_InterstitialAd() const { return false; }
    virtual void LoadInterstitialAd(const std::string& /*placement*/, std::function<void(bool)> loaded) {
        loaded(false);
    }
    virtual void ShowAds(std::function<void(bool)> closed) { closed(false); }
    /// Shows an interstitial if one is due. Call it after a level, or when the player leaves a feature.
    virtual void OnLevelWin(int /*level*/, bool /*alsoInLevelScene*/) {}

    // ---- when the game starts
    virtual bool isAppOpenAdLoaded() const { return false; }
    virtual void ShowAppOpenAd(std::function<void()> closed) { closed(); }

    // ---- banners
    virtual void ShowBannerAd(BannerAdPoss, BannerSize, const std::string& /*placement*/) {}
    virtual void HideBannerAd() {}
    virtual void ShowBannerStartAd(bool /*forced*/, BannerAdPoss) {}
    virtual void HideFirstBannerAd() {}
    virtual bool isBannerStartAdLoadRunning() const { return false; }
    virtual bool IsLastStartBannerShowing() const { return false; }
};

}  // namespace vantorel
