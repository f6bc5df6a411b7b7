// The rewarded ads of AdsProvider.
#include <utility>

#include "ads_analytics/ads/ads_ids.h"
#include "ads_analytics/ads/ads_provider.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "engine/input/input.h"

namespace vantorel {
namespace {

// A reward that comes sooner than this after the ad was started is not paid.
constexpr double ShortestAd = 4;  // real seconds

}  // namespace

// ---- loading

void AdsProvider::LoadRewardedAd() {
    // Returning here makes repeated calls harmless: at most one load runs, and an ad in hand is
    // never replaced by another.
    if (!isInitialized_ || isRewardedAdLoading_ || rewardedAd_) return;
    if (InternetConnection::IsInternetOff()) {
        // One waiting routine is enough however many callers ask while offline, and it calls this
        // method again once the network is back.
        if (!waitingForNetwork_.running()) waitingForNetwork_ = loadRewardedAdWhenOnline();
        return;
    }
    AdsIDs& ids = state<AdsIDs>();
    ids.FinalVideoAdID = unitFor(ids.FinalVideoAdIDs, rewardedAdRetryAttempt_);
    DebugClass::DebugNormalMessage("VideoID " + std::to_string(rewardedAdRetryAttempt_) + ": " + ids.FinalVideoAdID);
    if (ids.FinalVideoAdID.empty()) return;
    isRewardedAdLoading_ = true;
    GameDelegates::Raise_OnRewardedAdStartToLoad(true);
    report(AdType::RewardedVideo, AdResultType::AdRequest);
    load(AdFormat::Rewarded, ids.FinalVideoAdID, std::bind_front(&AdsProvider::rewardedAdLoaded, this));
}

/// A watch button may be waiting for this ad.
Routine AdsProvider::loadRewardedAdWhenOnline() {
    co_await until([] { return !InternetConnection::IsInternetOff(); });
    LoadRewardedAd();
}

void AdsProvider::rewardedAdLoaded(Ad ad, const std::string& error) {
    const bool loaded = bool(ad);
    // The flag must be cleared before the retry below, because LoadRewardedAd returns at once
    // while it is set.
    isRewardedAdLoading_ = false;
    rewardedAd_ = std::move(ad);
    rewardedAdRetryAttempt_ = loaded ? 0 : rewardedAdRetryAttempt_ + 1;
    report(AdType::RewardedVideo, loaded ? AdResultType::AdLoaded : AdResultType::AdFailedToLoad);
    // The order of the two events matters. RewardedAdLoadController takes this false as "ready",
    // and after a failed load only the next event sets its button back to loading.
    GameDelegates::Raise_OnRewardedAdStartToLoad(false);
    GameDelegates::Raise_OnRewardedAdLoaded(loaded);
    if (loaded) return;
    DebugClass::DebugErrorMessage("Rewarded ad failed to load an ad with error : " + error);
    // Only this chain of retries is limited. With three units and two attempts per unit, the sixth
    // failure in a row ends it, but a later click can still start a load.
    if (rewardedAdRetryAttempt_ < LoadAttemptsPerUnit * std::ssize(state<AdsIDs>().FinalVideoAdIDs)) LoadRewardedAd();
}

// ---- showing

void AdsProvider::WatchAdToGetReward(Ref<IAdRewardProvider> feature, std::function<void(bool)> started,
                                     WatchAdTypes type) {
    if (!acceptsRequest()) return;
    // A reward that is still waiting for its delay blocks a new ad too, as the two would share
    // currentWatchAdType_.
    if (IsShowingAds() || pendingGrants_ > 0) return answer(started, false);

    currentWatchAdType_ = type;
    report(AdType::RewardedVideo, AdResultType::AdButtonClick);
    if (rewardedAd_) {
        answer(started, true);
        return showRewardedAd(feature);
    }
    report(AdType::RewardedVideo, AdResultType::ShowFailed);
    explainMissingAd();
    answer(started, false);
    LoadRewardedAd();
}

/// The feature is bound to this one ad, so a reward that arrives late can't go to whoever asks next.
void AdsProvider::showRewardedAd(Ref<IAdRewardProvider> feature) {
    // Emptying the slot first lets the LoadRewardedAd call after the show fetch the next ad.
    const Ad ad = std::exchange(rewardedAd_, nullptr);
    // Both callbacks share this flag, and it outlives this call. It stops a second reward for the
    // same ad, and keeps a close that follows a reward from being reported as a plain close.
    const auto wasReported = std::make_shared<bool>(false);
    ad->earnedReward.listen(*this, [this, feature, wasReported, start = gameClock().realTime] {
        if (std::exchange(*wasReported, true)) return;
        // A reward 1 second after the start is refused, and one after 4.8 seconds is paid.
        if (gameClock().realTime - start + Tolerance >= ShortestAd) grantReward(feature);
    });
    reportShow(*ad, AdType::RewardedVideo);
    show(ad, [this, wasReported](bool shown) {
        if (shown) {
            GameDelegates::Raise_OnAdHideShow(false);
            if (!*wasReported) report(AdType::RewardedVideo, AdResultType::AdClosed);
            rewardedAdRetryAttempt_ = 0;
        } else {
            report(AdType::RewardedVideo, AdResultType::ShowFailed);
        }
        LoadRewardedAd();
    });
}

/// Input is locked during the delay, so that the player can't leave the panel that is about to pay.
Routine AdsProvider::grantReward(Ref<IAdRewardProvider> feature) {
    // A count, not a flag, so that when grants overlap the input stays locked until the last one
    // is through its delay.
    pendingGrants_++;
    state<Input>().locks.take(*this);
    co_await realSeconds(GrantDelay);
    if (--pendingGrants_ == 0) state<Input>().locks.drop(*this);
    countRewardedView();
    // The feature may have gone during the delay, so it is checked only now. The view is counted
    // either way.
    if (feature) guard("the reward for an ad", [&] { feature->GiveAdWatchReward(); });
    UpdateDailyTaskWatchAdCount();
    currentWatchAdType_ = WatchAdTypes::None;
    report(AdType::RewardedVideo, AdResultType::AdRewardReceived);
}

}  // namespace vantorel
