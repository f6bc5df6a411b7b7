// The ads, as the rest of the game sees them. Here nothing is ever shown, and every question has its answer at once.
#pragma once
#include <functional>
#include <string>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/base/ref.h"

namespace vantorel {

/// Why a rewarded ad is watched.
enum class WatchAdTypes {
    NewDailyTask,
    RefreshDailyTask,
    CandyStoreHourDecrease,
    OfferPanelDiamondsReward,
    OfferPanelCoinsReward,
    OfferPanelMagicBoosterReward,
    EnergyRefill,
    WatchAdLevelComplete,
    ExtraChance,
    SortOnCoins,
    SortOnDiamonds,
    DiamondAds,
    MysteryBoxRewards,
    LetUsHelpBooster,
    PickYouPlateEventContinue,
    RedChestWatchAdReward,
    FreeRewardPanelWatchAD,
    EndlessTreasureWatchAds,
    DailyRewardWatchAd,
    WelcomeBackWatchAd,
    UpdateWatchAd,
    WatchAdTruckCompleted,
    UpgradeCoinWatchAd,
    MiniGameTryAgain,
    Initial,
    Bubble,
    None
};

enum class BannerAdPoss { CenterLeft, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight, Center, CenterRight };
enum class BannerSize { Standard, MediumRectangle };

/// Rewards the player for an ad. The reward is lost if the provider is destroyed first, so a panel that pays calls
/// `watchAdFor` (rewarded_ad.h) instead of implementing this.
class IAdRewardProvider {
public:
    virtual ~IAdRewardProvider() = default;
    virtual void WatchAds() = 0;           // its button: asks for the ad
    virtual void GiveAdWatchReward() = 0;  // called only when the ad has earned it
};

class AdsService {
public:
    virtual ~AdsService() = default;
    virtual bool IsInitilized() const { return true; }
    virtual bool IsShowingAds() const { return false; }  // full-screen, right now

    // ---- rewarded. `started` hears whether an ad is on the screen now.
    virtual void LoadRewardedAd() {}
    virtual bool IsRewardedVideoAdReady() const { return false; }
    virtual void WatchAdToGetReward(Ref<IAdRewardProvider>, std::function<void(bool)> started, WatchAdTypes) {
        if (started) started(false);
    }

    // ---- between screens
    std::string intertitialAdType;  // the placement of the next one
    virtual bool CanShow_InterstitialAd() const { return false; }
    virtual void LoadInterstitialAd(const std::string& /*placement*/, std::function<void(bool)> loaded) {
        loaded(false);
    }
    virtual void ShowAds(std::function<void(bool)> closed) { closed(false); }
    /// After a level or on leaving a feature: shows one when it is due.
    virtual void OnLevelWin(int /*level*/, bool /*alsoInLevelScene*/) {}

    // ---- when the game starts
    virtual bool IsAppOpenAdLoaded() const { return false; }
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
