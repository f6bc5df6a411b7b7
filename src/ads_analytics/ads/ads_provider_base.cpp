/*
 * Carries out the request steps that need no ad network. Interstitial calls go on to the shared
 * LevelCompleteAds. For rewarded ads, acceptsRequest limits the pace and clears the waiting flag
 * in AdsMaster, and explainMissingAd sets it again when the player is online but has no ad.
 */
#include "ads_analytics/ads/ads_provider_base.h"

#include <utility>

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/ads_master.h"
#include "ads_analytics/ads/level_complete_ads.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/store/sprefs.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

void setPlayerWaitsForLoad(bool waits) {
    if (AdsMaster::instance) AdsMaster::instance->IsWatchAdLoadStart = waits;
}

}  // namespace

AdsProviderBase::AdsProviderBase() {
    if (!CheckQNL_STORE::IsTester() && SPrefs::HasKey(AdKeys::AdToggle)) SPrefs::SetInt(AdKeys::AdToggle, 0);
}

void AdsProviderBase::ShowAds(std::function<void(bool)> closed) {
    state<LevelCompleteAds>().ShowAds(std::move(closed));
}

void AdsProviderBase::OnLevelWin(int level, bool alsoInLevelScene) {
    state<LevelCompleteAds>().OnLevelWin(level, alsoInLevelScene);
}

bool AdsProviderBase::WantToShowAd() { return !GameUtilities::IsPurchasedNoAds(); }

void AdsProviderBase::answer(const std::function<void(bool)>& callback, bool result, const char* where) {
    if (callback) guard(where, [&] { callback(result); });
}

bool AdsProviderBase::acceptsRequest() {
    constexpr double TapGuard = .3;
    const double now = gameClock().realTime;
    // The tolerance accepts a tap exactly 0.3 s later even if the summed clock falls a hair short.
    // After a request at 10.0, one at 10.2 is refused and one at 10.3 passes. A refusal leaves
    // nextClick_ alone, so fast tapping can't prolong the wait.
    if (nextClick_ > now + Tolerance) return false;
    nextClick_ = now + TapGuard;
    setPlayerWaitsForLoad(false);
    return true;
}

void AdsProviderBase::explainMissingAd() {
    if (InternetConnection::IsInternetOff()) {
        auto& connection = state<InternetConnection>();
        connection.OpenNoInternetConnectionPanel();
        // The toast stands in when the panel didn't open, so the player still gets an answer.
        if (!connection.isOpen()) InternetConnection::ShowToast();
        return;
    }
    setPlayerWaitsForLoad(true);
    ToastMessageController::ShowToastMessage("Ads Not Ready. Please try again.");
}

void AdsProviderBase::UpdateDailyTaskWatchAdCount() {
    // A missing key is not created here, but the event is raised either way.
    if (SPrefs::HasKey(AdKeys::DailyTaskKeyWatchAD1))
        SPrefs::SetInt(AdKeys::DailyTaskKeyWatchAD1, SPrefs::GetInt(AdKeys::DailyTaskKeyWatchAD1) + 1);
    GameDelegates::RaiseOnWatchedAd();
}

}  // namespace vantorel
