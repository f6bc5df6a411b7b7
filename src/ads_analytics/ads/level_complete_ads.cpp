/*
 * Paces the interstitials by level and by real time. start stores the provider and waits for the
 * ads to be initialized; from then on a load is either immediate or delayed by the load gap. A won
 * level or a direct ShowAds call leads to the provider, and a shown ad comes back through
 * OnClose_InterstitialAd, which schedules the next load and restarts the show gap. The two gaps
 * are timed separately: the show gap from lastTimeShowed_, the load gap from the start of its
 * routine.
 */
#include "ads_analytics/ads/level_complete_ads.h"

#include <string>
#include <utility>

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/ad_placements.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

void logPacing(const std::string& message) { DebugClass::DebugNormalMessage("LevelCompleteAds :: " + message); }

bool areInterstitialsAllowed() {
    return !GameUtilities::IsPurchasedNoAds() && !OpenPopupContainer::CheckTutorialIsRunning();
}

}  // namespace

void LevelCompleteAds::start(AdsProviderBase& provider) {
    provider_ = &provider;
    provider.intertitialAdType = nameOf(IntertitialAdType::StartingFlow);
    logPacing(GameUtilities::IsPurchasedNoAds() ? "True" : "False");
    // This starts the show gap now, so a new run doesn't open with an interstitial that is already
    // due.
    if (LevelConditionMet()) RecordLastAdWatchTime();
    GameDelegates::_adsInitlized().listen(*this, [this] {
        // The purchase is checked when the signal arrives, so one made after start still counts.
        if (!GameUtilities::IsPurchasedNoAds()) IntertitialLoadCondition();
    });
}

void LevelCompleteAds::SetConfigValue(float seconds) {
    ShowInterstialAfter_Seconds = LoadInterstialBefore_Seconds = seconds;
    logPacing("show after " + numberText(seconds) + " s, load after " + numberText(seconds) + " s");
}

double LevelCompleteAds::secondsSinceLastAd() const { return gameClock().realTime - lastTimeShowed_; }

void LevelCompleteAds::RecordLastAdWatchTime() { lastTimeShowed_ = gameClock().realTime; }

bool LevelCompleteAds::LevelConditionMet() {
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= ShowInterstialAfter_Level;
}

// ---- loading

void LevelCompleteAds::IntertitialLoadCondition() {
    const int completed = SPrefs::GetInt(DBKeys::LastHighestLevelCompleted);
    // A wait that is still running is dropped first, so that two delayed loads can't overlap.
    pendingLoad_.stop();
    if (completed == ShowInterstialAfter_Level - 1)
        Load_InterstitialAD();
    else if (completed >= ShowInterstialAfter_Level)
        pendingLoad_ = loadAfterGap();
}

/// It reads the gap in every frame, because the remote configuration may arrive after the ads have started.
Routine LevelCompleteAds::loadAfterGap() {
    const double start = gameClock().realTime;
    // If the gap changes from 60 to 90 during the wait, the load starts 90 seconds after the
    // routine began, not 90 after the change.
    co_await until([this, start] { return gameClock().realTime - start >= LoadInterstialBefore_Seconds; });
    Load_InterstitialAD();
}

void LevelCompleteAds::Load_InterstitialAD() {
    // Before start there is no provider, and the call does nothing. The empty callback means that
    // nobody here waits for the result.
    if (provider_) provider_->LoadInterstitialAd(provider_->intertitialAdType, {});
}

// ---- showing

void LevelCompleteAds::OnLevelWin(int levelFinished, bool WantInLevelScene) {
    // Inside LevelScene an interstitial needs the caller's explicit consent through
    // WantInLevelScene.
    const bool isWrongScene = state<Scenes>().name() == "LevelScene" && !WantInLevelScene;
    if (!areInterstitialsAllowed() || isWrongScene || levelFinished < ShowInterstialAfter_Level)
        return logPacing("no interstitial here");
    if (levelFinished == ShowInterstialAfter_Level) {
        logPacing("loading the first interstitial");
        return Load_InterstitialAD();
    }
    // With ShowInterstialAfter_Level at 0, the gap counts from level 2 on. A gap of 60 has to be
    // exceeded, so exactly 60 seconds are not enough.
    if (levelFinished > ShowInterstialAfter_Level + 1 && !IsTimeToShowAd()) return logPacing("the gap has not passed");
    logPacing("an interstitial is due");
    ShowAds({});
}

void LevelCompleteAds::ShowAds(std::function<void(bool)> callback) {
    // Each path ends here, so the callback runs after the bookkeeping of a shown ad, and a refusal
    // reaches it as false.
    const auto end = [this, callback = std::move(callback)](bool shown) {
        if (shown) OnClose_InterstitialAd();
        if (callback) callback(shown);
    };
    if (!areInterstitialsAllowed() || !provider_ || !provider_->CanShow_InterstitialAd()) return end(false);
    interstitialOpens.raise();
    provider_->ShowInterstitialAd(end);
}

void LevelCompleteAds::OnClose_InterstitialAd() {
    SPrefs::SetBool(AdKeys::isAdShowedKey, true);
    IntertitialLoadCondition();
    RecordLastAdWatchTime();
    // The signal comes last, so its listeners find the show gap already restarted.
    interstitialClosed.raise();
}

// ---- for testers. The toasts are not translated.

void LevelCompleteAds::_Cheat_TimeToShowAd() {
    // Moving the last time back lengthens the elapsed time: 10 seconds become 70, which passes a
    // gap of 60.
    lastTimeShowed_ -= ShowInterstialAfter_Seconds;
    const std::string text = "You Can Now watch ad after level complete: " + numberText(lastTimeShowed_);
    ToastMessageController::ShowToastMessage(text, false);
}

void LevelCompleteAds::_Cheat_TimeToLoadAd() {
    lastTimeShowed_ -= LoadInterstialBefore_Seconds;
    const std::string text = "Level Complete ad started Loading: " + numberText(lastTimeShowed_);
    ToastMessageController::ShowToastMessage(text, false);
}

}  // namespace vantorel
