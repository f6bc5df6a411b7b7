// Helpers that many features use: the game's time, the player's status, conversions and ads.
#pragma once
#include <functional>
#include <string>

#include "core/services/ads_service.h"
#include "core/services/analytics_service.h"
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/math.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The source of the game's time. The default is the device's clock; ServerTimeCheckController replaces it.
class TimeSource {
public:
    virtual ~TimeSource() = default;
    virtual Date Now() const { return game().clock.utc; }
};

class GameUtilities {
public:
    /// The current time in UTC. All game rules use this clock.
    static Date Now() { return service<TimeSource>().Now(); }
    /// Today's date for statistics: "12/18/2026 00:00:00", and the same with the version, "12/18/2026 00:00:00_v1.7.1".
    static std::string GetDataEntryDateStringOnly() { return Now().midnight().text(); }
    static std::string GetDataEntryDateString();

    // ---- the player
    static bool IsLoggedIn();
    static bool IsPurchasedNoAds();
    static std::string GetPlayerLoginName(const std::string& name);  // cut to 12 characters
    bool IsSeasonPassPurchased = false;                              // raises the limit of lives

    // ---- rewards
    static int GetRemoteConfigRewardAmount(RewardConfigType, int amount);

    // ---- values
    static Colour HexToColor(const std::string&);         // "#4E186F", "0C2A71", "0xFF000080"; throws for other texts
    static std::string ColorToHex(Colour);                // "FF1001", without the alpha
    static float RoundToDigits(float value, int digits);  // rounds halves to even
    static float EaseInQuart(float start, float end, float value);  // does not clamp `value`
    static Vec2 GetQuadraticCurvePoint(Vec2 from, Vec2 bend, Vec2 to, float part);
    static void CopyToClipboard(const std::string&);

    // ---- the device
    static bool IsLowerEndDevice();  // true with 2 GB of memory or less; false when the size is unknown
    /// True on Android with at most 100 MB of free memory. Interstitials and banners are then not loaded.
    static bool CheckIsNotEnoughtMemory();
    static int64_t GetAvailableMemory();  // bytes
    static int64_t GetTotalMemory();      // bytes; 0 when it is unknown
    /// Returns the parameters of the low-memory event. `Issue` names what was skipped.
    static AnalyticsParameters GetDeviceDetails(const std::string& Issue, const std::string& adsPlatform = "AdMob");

    // ---- ads
    static bool IsAdsIsInitDone() { return service<AdsService>().IsInitilized(); }
    static bool IsRewardedVideoAdReady() { return service<AdsService>().IsRewardedVideoAdReady(); }
    static bool IsInstAdsAvailable() { return service<AdsService>().CanShow_InterstitialAd(); }
    static void LoadRewardedAd();  // does nothing offline, or within 0.1 s of the last call
    /// Shows an interstitial, and loads one first if needed. Calls `done` exactly once with whether the ad was shown.
    /// It gives up when no ad appears within a few seconds.
    static void ForceFullyShowInstAds(std::function<void(bool)> done);
    /// Waits until a requested full-screen ad has closed. It times out when no ad has been showing for a few seconds.
    static Until untilAdCloses(Answer<bool> closed);
    /// Raised with true when the game starts to wait for an ad to load, and with false when it stops.
    static Signal<bool>& adIsAwaited();
    static void ShowBannerAD(BannerAdPoss, BannerSize, const std::string& placement);
    static void HideBannerAD() { service<AdsService>().HideBannerAd(); }
    static void HideStartBannerAD();
    static bool IsStartBannerADLoadRunning() { return service<AdsService>().isBannerStartAdLoadRunning(); }

private:
    double NextTickCheck = 0;  // the earliest real time at which another rewarded ad may be requested
};

}  // namespace vantorel
