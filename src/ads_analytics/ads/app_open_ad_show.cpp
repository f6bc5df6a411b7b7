#include "ads_analytics/ads/app_open_ad_show.h"

#include <utility>

#include "ads_analytics/ads/ads_master.h"
#include "ads_analytics/ads/ads_provider.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "leveldata/remote/remote_config_controller.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {

DEFINE_COMPONENT(AppOpenAdShow)

namespace {

constexpr double SecondsToLoad = 4;

/// Also true on the way to a level, which would otherwise begin behind the overlay.
bool isInLevel() { return Sceneloader::instance && Sceneloader::instance->isInLevel(); }

}  // namespace

void AppOpenAdShow::onPause(bool paused) {
    if (!paused && std::exchange(canShowAd_, false)) OnAppStateChanged();
}

void AppOpenAdShow::OnAppStateChanged() {
    AdsProvider* ads = AdsProvider::Instance.get();
    if (!ads || !ads->IsInitilized() || ads->IsShowingAds() || !AdsProvider::WantToShowAd() ||
        InternetConnection::IsInternetOff() || !state<RemoteConfigController>().IsAppOpenAdDisplay_Value || isInLevel())
        return;
    DebugClass::DebugNormalMessage("|=>| AppOpen Ad: show app open ad!!!: ");
    if (ads->IsAppOpenAdAvailable()) return ads->ShowAppOpenAd({});
    ads->LoadAppOpenAd();
    // An open overlay may guard a sync, and is not ours to close.
    if (!AdsMaster::instance->IsLoadingScreenActive()) ShowOpenAd();
}

Routine AppOpenAdShow::ShowOpenAd() {
    AdsMaster::instance->OnAdLoadingScreen(AdsMaster::AdLoading);
    co_await realSeconds(SecondsToLoad);
    if (AdsMaster::instance->isShowing(AdsMaster::AdLoading)) AdsMaster::instance->OffAdLoadingScreen();
    // If the overlay is still open, a sync has taken it over meanwhile.
    if (!isInLevel() && !AdsMaster::instance->IsLoadingScreenActive()) AdsProvider::Instance->ShowAppOpenAd({});
}

}  // namespace vantorel
