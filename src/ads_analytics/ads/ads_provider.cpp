/*
 * Brings the ad network up and holds the load, show and report steps that the ad formats share.
 * Start-up waits for the configuration and the network, then requests the banner and the app-open
 * ad. A load is a race between the network's answer and a timer, and a show holds the game's
 * clock, popups and sound until the first ending signal. Reports read the current placement from
 * members, so these must be set before an ad is shown.
 */
#include "ads_analytics/ads/ads_provider.h"

#include <utility>

#include "ads_analytics/ads/ads_ids.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/waiting.h"
#include "engine/assets/media.h"
#include "engine/sound/sounds.h"
#include "leveldata/remote/remote_config_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

AdsProvider::AdsProvider(std::unique_ptr<AdNetwork> network) : network_(std::move(network)) { Instance = this; }

const std::string& AdsProvider::unitFor(const std::vector<std::string>& units, int attempt) {
    // Attempts rotate through the list: with two units, attempt 3 takes index 1. The list must not
    // be empty, because its size is the divisor.
    return units.at(size_t(attempt) % units.size());
}

// ---- start-up

void AdsProvider::MobileAdsInitialize() {
    afterReal(*this, .2, [this] { InitMobileAds(); });
}

void AdsProvider::InitMobileAds() {
    constexpr double SettleSeconds = 2;
    state<AdsIDs>().ChoosePlatformAD_IDs();
    // Set before the wait starts. A wait that is already running picks up the new value too, since
    // it reads the member each time it checks.
    extraTime_ = gameClock().realTime + SettleSeconds;
    WaitAndCalled();
    network_->initialize([this] {
        isInitialized_ = true;
        GameDelegates::RaiseOnAdsInitlized();
        DebugClass::DebugNormalMessage("Adapter: " + network_->name() + " is initialized.");
    });
}

void AdsProvider::WaitAndCalled() {
    // A call during a running wait joins it, so the banner and the app-open ad aren't requested
    // twice.
    if (!startUpWait_.running()) startUpWait_ = finishStartUp();
}

/// Waits for the remote configuration, which decides whether the banner and the app-open ad are wanted.
Routine AdsProvider::finishStartUp() {
    constexpr double ConfigTimeout = 10;
    // A device that is offline now skips the configuration wait. One that loses its connection
    // during it waits out the 10 seconds at most.
    if (!InternetConnection::IsInternetOff())
        co_await untilOrAtMost(ConfigTimeout, [] {
            return !InternetConnection::IsInternetOff() && state<RemoteConfigController>().IsInitlized;
        });
    // This wait has no time limit: until the network reports that it is initialized, no start-up
    // ad is loaded.
    co_await until([this] { return isInitialized_ && gameClock().realTime >= extraTime_; });
    hasStartedUp_ = true;
    currentIntertitialAdType_ = "Initial";
    // A placement may have asked for the banner during the wait, and its name must survive.
    if (!isBannerAdRunning_) BannerPlacement = "Initial";
    LoadStartBannerAd();
    ShowGameStartOpenAppAD_AfterLoadingComplete();
}

// ---- what all full-screen ads share

void AdsProvider::load(AdFormat format, const std::string& unit, AdNetwork::Loaded done) {
    // The timer and the network each hold a copy of finish, so the callback sits in one shared
    // slot that the first of them empties. With a 30 second timeout, an answer after 31 seconds
    // finds it empty and is ignored.
    const auto waiting = std::make_shared<AdNetwork::Loaded>(std::move(done));
    const auto finish = [waiting, response = network_->name() + ", " + unit](Ad ad, const std::string& error) {
        const auto callback = std::exchange(*waiting, nullptr);
        if (!callback) return;
        if (ad) DebugClass::DebugNormalMessage("Ad loaded with response : " + response);
        callback(std::move(ad), error);
    };
    afterReal(*this, AdLoadTimeout.get(), [finish] { finish(nullptr, "timeout"); });
    if (!guard("the load of an ad", [&] { network_->load(format, unit, finish); })) finish(nullptr, "network error");
}

void AdsProvider::show(const Ad& ad, std::function<void(bool)> ended) {
    const bool wasSilent = sounds().paused();  // a paused level stays silent after the ad
    // The ad's own signals store this closure, so a strong pointer here would keep the ad alive
    // through itself.
    const auto end = [this, weak = std::weak_ptr(ad), wasSilent, ended = std::move(ended)](bool shown) {
        // Only the first ending counts. A second signal, or one from an earlier ad, no longer
        // matches onScreen_, so the holds are dropped and the caller is told once.
        if (!onScreen_ || onScreen_ != weak.lock()) return;
        onScreen_ = nullptr;
        gameClock().holds.drop(*this);
        OpenPopupContainer::IsOpenAnyOtherPopup().drop(*this);
        if (!wasSilent) SoundManager::ResumeGameplayAudioAndMusic();
        ended(shown);
    };
    // Set before the show, because the network may signal the end from inside that call.
    onScreen_ = ad;
    gameClock().holds.take(*this);
    OpenPopupContainer::IsOpenAnyOtherPopup().take(*this);
    SoundManager::PauseGameplayAudioAndMusic();
    ad->closed.listen(*this, [end] { end(true); });
    ad->failedToShow.listen(*this, [end] { end(false); });
    if (!guard("the show of an ad", [&] { ad->show(ad); })) end(false);
}

void AdsProvider::reportShow(FullScreenAd& ad, AdType type) {
    ad.opened.listen(*this, [this, type] {
        countAdImpression();
        report(type, AdResultType::AdShow);
        GameDelegates::Raise_OnAdHideShow(true);
    });
    ad.clicked.listen(*this, [this, type] { report(type, AdResultType::AdClick); });
    ad.paid.listen(*this, [this, type] {
        guard(type == AdType::RewardedVideo ? "HandleRewardedAdPaidEvent Error" : "HandleInterstitialAdPaidEvent Error",
              [&] { report(type, AdResultType::AdPaid); });
    });
}

void AdsProvider::report(AdType type, AdResultType result) const {
    using enum AdResultType;
    // Unit and placement are looked up when the event arrives, so a click that comes after a
    // change of placement is reported under the new one.
    const AdsIDs& ids = state<AdsIDs>();
    switch (type) {
        case AdType::RewardedVideo:
            return reportAd(type, result, nameOf(currentWatchAdType_), ids.FinalVideoAdID);
        case AdType::Interstitial:
            return reportAd(type, result, currentIntertitialAdType_, ids.FinalIntertitialAdID);
        case AdType::Banner:
            // One banner serves many placements, so just these three results name the current one.
            // With BannerPlacement "LevelFailed", a click reports "LevelFailed" but a show reports
            // "BannerStartAd".
            const bool namesPlacement = result == AdClick || result == AdPaid || result == AdClosed;
            return reportAd(type, result, namesPlacement ? BannerPlacement : "BannerStartAd", ids.FinalBannerAdID);
    }
}

}  // namespace vantorel
