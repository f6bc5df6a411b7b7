/*
 * Turns what happens to ads into analytics events, and keeps two saved lifetime totals that share
 * one counting routine. The memory check also opens a panel for the player, so calling it is more
 * than a query.
 */
#include "ads_analytics/ads/ad_reports.h"

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/analytics/analytics_events.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/store/sprefs.h"
#include "ui/device/low_ram_panel.h"

namespace vantorel {
namespace {

// Views without ad storage consent are not counted later either, because the check comes before
// the save. A saved total of 4 becomes 5, is stored, and 5 is sent.
void countOnIos(const char* key, void (*send)(int total)) {
    if (platform().system != Platform::System::iOS || !GoogleMobileAdsConsentController::allowed().adStorage) return;
    const int total = SPrefs::GetInt(key) + 1;
    SPrefs::SetInt(key, total);
    send(total);
}

}  // namespace

void reportAd(AdType type, AdResultType result, const std::string& button, const std::string& unit,
              AdProvider provider) {
    ByteBrewEvents::WatchAdEvent(ByteBrewWatchAds{type, result, button}.ToDictionary());
    // An AdShow therefore sends two events, any other result one.
    if (result == AdResultType::AdShow) ByteBrewEvents::WatchAdTrackEvent(type, button, unit, provider);
}

bool reportIfMemoryIsShort(const std::string& issue) {
    if (!GameUtilities::CheckIsNotEnoughtMemory()) return false;
    ByteBrewEvents::NotEnoughMemory(GameUtilities::GetDeviceDetails(issue));
    LowRamPanel::openOnce();
    return true;
}

void countAdImpression() { countOnIos(AdKeys::TotalAdImpression, AnalyticsEvents::LogEvent_TotalAdImpression); }

void countRewardedView() {
    countOnIos(AdKeys::TotalRewardWatchedCounter, AnalyticsEvents::LogEvent_TotalRewardWatchAdCount);
}

}  // namespace vantorel
