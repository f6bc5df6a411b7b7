// Small things that every feature needs.
#pragma once
#include <functional>
#include <string>

#include "core/services/ads_service.h"
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/math.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Tells the game's time. A clock that knows better than the device provides itself.
class TimeSource {
public:
    virtual ~TimeSource() = default;
    virtual Date Now() const { return game().clock.utc; }
};

class GameUtilities {
public:
    /// The one date and time that the game goes by, in UTC.
    static Date Now() { return service<TimeSource>().Now(); }
    /// Up to 26 hours apart: the same moment for what is dated by days.
    static bool IsEqual(Date, Date);

    // ---- the player
    static bool IsLoggedIn();
    static bool IsPurchasedNoAds();
    static std::string GetPlayerLoginName(const std::string& name);  // fits into lists
    bool IsSeasonPassPurchased = false;                              // state<GameUtilities>(): more lives fit in

    // ---- rewards
    static std::string GetRewardPostFix(RewardType);  // "M" for those counted in minutes
    static int GetRemoteConfigRewardAmount(RewardConfigType, int amount);

    // ---- values
    static Colour HexToColor(const std::string&);  // "#4E186F", "0C2A71", "0xFF000080"; throws for other texts
    static Vec2 GetQuadraticCurvePoint(Vec2 from, Vec2 bend, Vec2 to, float part);
    static void CopyToClipboard(const std::string&);

    // ---- ads
    static bool IsAdsIsInitDone() { return service<AdsService>().IsInitilized(); }
    static bool IsRewardedVideoAdReady() { return service<AdsService>().IsRewardedVideoAdReady(); }
    static bool IsInstAdsAvailable() { return service<AdsService>().CanShow_InterstitialAd(); }
    static void LoadRewardedAd();  // offline, or twice within a tenth of a second: not asked for
    /// Shows an interstitial, loading one when needed. `done` hears exactly once, at the latest after some seconds
    /// without one, whether it was shown.
    static void ForceFullyShowInstAds(std::function<void(bool)> done);
    /// co_await untilAdCloses(closed), after a full-screen ad was asked for: it may never come, nor tell of its end.
    static Until untilAdCloses(Answer<bool> closed);
    /// Others can show that a wait for an ad begins or ends.
    static Signal<bool>& AdIsAwaited();
    static void ShowBannerAD(BannerAdPoss, BannerSize, const std::string& placement);
    static void HideBannerAD() { service<AdsService>().HideBannerAd(); }
    static void HideStartBannerAD() { service<AdsService>().HideFirstBannerAd(); }
    static bool IsStartBannerADLoadRunning() { return service<AdsService>().isBannerStartAdLoadRunning(); }

private:
    double NextTickCheck = 0;  // when the next rewarded ad may be asked for
};

}  // namespace vantorel
