// The interstitials of AdsProvider. LevelCompleteAds decides when one is due.
#include <utility>

#include "ads_analytics/ads/ads_ids.h"
#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/level_complete_ads.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"

namespace vantorel {
namespace {

/// After this many failed loads in a row, the run has no more interstitials.
bool isExhausted(int failures, int attemptsPerUnit) {
    // With 3 units and 2 attempts for each, the sixth failure in a row is the last.
    return failures >= attemptsPerUnit * std::ssize(state<AdsIDs>().FinalIntertitialAdIDs);
}

}  // namespace

void AdsProvider::LoadInterstitialAd(const std::string& type, std::function<void(bool)> loaded) {
    if (InternetConnection::IsInternetOff()) {
        // The caller gets its answer now, and the timer tries again without it.
        retryInterstitialLater();
        return answer(loaded, false);
    }
    // One ad is held at a time, so a second load answers from the ad already here.
    if (interstitialAd_) return answer(loaded, CanShow_InterstitialAd());
    if (!isInitialized_ || isInterstitialAdLoading_ || isExhausted(interstitialAdRetryAttempt_, LoadAttemptsPerUnit))
        return answer(loaded, false);

    currentIntertitialAdType_ = type;
    if (reportIfMemoryIsShort("Load Intertitial Ad: " + type)) return answer(loaded, false);
    AdsIDs& ids = state<AdsIDs>();
    std::string& unit = ids.FinalIntertitialAdID;
    // The starting flow has a unit of its own. For the other types the number of failures picks
    // the unit from the list.
    unit = type == nameOf(IntertitialAdType::StartingFlow)
               ? ids.FinalIntertitialStartAdID
               : unitFor(ids.FinalIntertitialAdIDs, interstitialAdRetryAttempt_);
    DebugClass::DebugNormalMessage("Interstiatal ID " + std::to_string(interstitialAdRetryAttempt_) + ": " + unit);
    if (unit.empty()) return answer(loaded, false);

    // The flag is set before the request, so that a second call can't start another load.
    // interstitialLoaded clears it on success and on failure.
    isInterstitialAdLoading_ = true;
    report(AdType::Interstitial, AdResultType::AdRequest);
    load(AdFormat::Interstitial, unit, [this, loaded = std::move(loaded)](Ad ad, const std::string& error) {
        // This must be read before the move, which leaves ad empty.
        const bool succeeded = bool(ad);
        interstitialLoaded(std::move(ad), error);
        answer(loaded, succeeded);
    });
}

void AdsProvider::interstitialLoaded(Ad ad, const std::string& error) {
    isInterstitialAdLoading_ = false;
    interstitialAd_ = std::move(ad);
    // A success starts the count again at 0. A failure has to be counted before
    // ReloadIntertitialAd below, since the count decides both the unit and whether loading goes
    // on.
    interstitialAdRetryAttempt_ = interstitialAd_ ? 0 : interstitialAdRetryAttempt_ + 1;
    report(AdType::Interstitial, interstitialAd_ ? AdResultType::AdLoaded : AdResultType::AdFailedToLoad);
    if (interstitialAd_) return;
    DebugClass::DebugErrorMessage("interstitialAd ad failed to load an ad with error : " + error);
    ReloadIntertitialAd();
}

void AdsProvider::retryInterstitialLater() {
    // Stopping the earlier timer leaves at most one retry waiting.
    interstitialRetry_.stop();
    interstitialRetry_ =
        afterReal(*this, state<LevelCompleteAds>().LoadInterstialBefore_Seconds, [this] { ReloadIntertitialAd(); });
}

void AdsProvider::ShowInterstitialAd(std::function<void(bool)> ended) {
    // An ad on the screen or a pending grant refuses the request without a report, unlike an ad
    // that isn't ready.
    if (IsShowingAds() || pendingGrants_ > 0) return answer(ended, false);
    if (!CanShow_InterstitialAd()) {
        report(AdType::Interstitial, AdResultType::AdFailedShow);
        DebugClass::DebugNormalMessage("Interstitial ad is not ready yet.");
        return answer(ended, false);
    }
    // The ad leaves interstitialAd_ before it is shown, so it can't be shown twice and no longer
    // stops a new load.
    const Ad ad = std::exchange(interstitialAd_, nullptr);
    reportShow(*ad, AdType::Interstitial);
    show(ad, [this, ended = std::move(ended)](bool shown) {
        // Only an ad that was shown raises the delegate. A failed one is already used up, so a new
        // load is scheduled instead.
        if (shown)
            GameDelegates::Raise_OnAdHideShow(false);
        else
            retryInterstitialLater();
        report(AdType::Interstitial, shown ? AdResultType::AdClosed : AdResultType::AdFailedShow);
        answer(ended, shown, "OnInterstitialAdCloseAction Error");
    });
}

}  // namespace vantorel
