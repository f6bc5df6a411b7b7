// Sends the game analytics events, each under its fixed name. A sender never throws. docs/analytics.md lists the
// events.
#pragma once
#include <string>

#include "ads_analytics/analytics/byte_brew_watch_ads.h"
#include "core/services/analytics_service.h"

namespace vantorel {

/// Pads a number that is not negative with leading zeros.
std::string zeroPadded(int number, size_t digits);

class ByteBrewEvents {
public:
    static constexpr const char* WatchAds = "WatchAds";  // the event of WatchAdEvent
    static constexpr const char *ProgressionStart = "Start", *ProgressionFail = "Fail",
                                *ProgressionComplete = "Complete";

    /// Also counts the level in UserSessionProgress, even when the event is not sent.
    static void ProgressionEvent(const std::string& Type, int truckNo, int level, int sublevel);
    static void WinEvent(AnalyticsParameters);
    static void FailEvent(AnalyticsParameters);
    static void CurrencyBalanceEvent(AnalyticsParameters);
    static void UpgradeEvent(AnalyticsParameters);
    static void InAppPurchaseEvent(AnalyticsParameters);
    static void RewardsEvent(AnalyticsParameters);
    static void PerSessionProgress(const AnalyticsParameters&);
    static void PerDayProgress(const AnalyticsParameters&);
    /// Takes GameUtilities::GetDeviceDetails. A report within half a second of the last one is dropped.
    static void NotEnoughMemory(const AnalyticsParameters&);

    // A tester's device doesn't send these.
    static void WatchAdEvent(AnalyticsParameters);
    static void WatchAdTrackEvent(AdType, const std::string& adButton, const std::string& AdID, AdProvider);
    static void GameEventsEvent(const std::string& header, AnalyticsParameters);  // does nothing without a header

private:
    double NextTick = 0;  // the earliest real time for another low-memory report
};

}  // namespace vantorel
