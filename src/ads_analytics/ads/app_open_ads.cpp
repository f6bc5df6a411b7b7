// The app-open ads of AdsProvider. They send no analytics.
#include <utility>

#include "ads_analytics/ads/ads_ids.h"
#include "ads_analytics/ads/ads_provider.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/services/boot.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "leveldata/remote/remote_config_controller.h"

namespace vantorel {
namespace {

constexpr int UnlockedAdOenAppAdLevel = 1;  // the player must have completed a higher level
// Counted from the moment the ad has loaded: one that arrives at 10:00 is no longer available from
// 14:00 on.
constexpr Span AppOpenLifetime = Span::hours(4);

bool canShowOpenAppAd() { return state<RemoteConfigController>().IsAppOpenAdDisplay_Value; }

}  // namespace

bool AdsProvider::IsAppOpenAdUnlock() {
    // With the limit at 1, a player whose highest completed level is 1 gets false, and one at 2
    // gets true.
    return SPrefs::GetInt(DBKeys::LastHighestLevelCompleted) > UnlockedAdOenAppAdLevel;
}

bool AdsProvider::IsAppOpenAdAvailable() const {
    return appOpenAd_ && gameClock().utc < appOpenExpiry_ && WantToShowAd() && !IsShowingAds() && canShowOpenAppAd() &&
           IsAppOpenAdUnlock();
}

void AdsProvider::LoadAppOpenAd() {
    // An expired ad has to go first, because an ad still held here makes the check below skip the
    // load.
    if (gameClock().utc >= appOpenExpiry_) appOpenAd_ = nullptr;
    const std::string& unit = state<AdsIDs>().FinalAppOpenAdID;
    if (InternetConnection::IsInternetOff() || !canShowOpenAppAd() || !WantToShowAd() || appOpenAd_ || IsShowingAds() ||
        isAppOpenLoading_ || unit.empty())
        return;
    // Set until appOpenAdLoaded answers, with an ad or an error, so that a second call meanwhile
    // doesn't start another load.
    isAppOpenLoading_ = true;
    load(AdFormat::AppOpen, unit, std::bind_front(&AdsProvider::appOpenAdLoaded, this));
}

void AdsProvider::appOpenAdLoaded(Ad ad, const std::string& error) {
    isAppOpenLoading_ = false;
    if (!ad) return DebugClass::DebugErrorMessage("AppOpen Error: " + error);
    appOpenAd_ = std::move(ad);
    appOpenExpiry_ = gameClock().utc + AppOpenLifetime;
}

void AdsProvider::ShowAppOpenAd(std::function<void()> closed) {
    // The callback is queued before any check. A caller that comes while an ad is showing is
    // therefore answered when that ad ends, and one whose ad can't be shown is answered at once,
    // before this method returns.
    if (closed) appOpenCloseCallbacks_.push_back(std::move(closed));
    if (isAppOpenShowing_) return;
    const auto end = [this](bool /*shown*/) {
        isAppOpenShowing_ = false;
        // The flag is cleared and the list emptied before the callbacks run, so one of them may
        // call ShowAppOpenAd again without changing the list that this loop walks through.
        for (const auto& callback : std::exchange(appOpenCloseCallbacks_, {})) guard("the end of an ad", callback);
    };
    if (IsShowingAds() || pendingGrants_ > 0 || !appOpenAd_ || !WantToShowAd()) return end(false);
    isAppOpenShowing_ = true;
    // The ad leaves appOpenAd_ as it is shown, so it can't be shown twice and the next
    // LoadAppOpenAd may fetch another.
    show(std::exchange(appOpenAd_, nullptr), end);
}

void AdsProvider::ShowGameStartOpenAppAD_AfterLoadingComplete() {
    // Only the first call gets past this line, even if that call then finds that it may not load
    // an ad.
    if (std::exchange(isFirstAppOpenRequested_, true)) return;
    const std::string& unit = state<AdsIDs>().FinalAppOpenAdID_GameStart;
    if (state<BootState>().IsShowOnce || !state<RemoteConfigController>().IsAppOpenAdDisplayStart_Value ||
        !WantToShowAd() || InternetConnection::IsInternetOff() || unit.empty()) {
        isFirstAppOpenLoaded_ = true;  // the title need not wait for it
        return;
    }
    load(AdFormat::AppOpen, unit, [this](Ad ad, const std::string& error) {
        // Set after an error too, or the title would go on waiting for an ad that won't come.
        isFirstAppOpenLoaded_ = true;
        appOpenAdLoaded(std::move(ad), error);
        // IsShowOnce is checked again because it may have changed during the load. An ad that
        // comes too late stays in appOpenAd_ for a later return to the game.
        if (!state<BootState>().IsShowOnce) guard("callback Error", [this] { ShowAppOpenAd({}); });
    });
}

}  // namespace vantorel
