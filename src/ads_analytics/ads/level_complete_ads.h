// Decides when an interstitial may show, and loads the next one. Features call it through AdsService:
//
//     service<AdsService>().intertitialAdType = nameOf(IntertitialAdType::CookPass);
//     service<AdsService>().OnLevelWin(level, false);
#pragma once
#include <functional>

#include "ads_analytics/ads/ads_provider_base.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Get it with state<LevelCompleteAds>().
class LevelCompleteAds : public Mortal {
public:
    static constexpr int ShowInterstialAfter_Level = 0;

    // The gaps without a remote configuration, in seconds.
    static constexpr float GetShowMin() { return 60; }
    static constexpr float GetLoadMin() { return 60; }

    // In real seconds since the last interstitial closed, or since the ads started.
    float ShowInterstialAfter_Seconds = GetShowMin(), LoadInterstialBefore_Seconds = GetLoadMin();
    Signal<> interstitialOpens;
    /// Raised once for each interstitial that the player has seen, when it has closed.
    Signal<> interstitialClosed;

    void start(AdsProviderBase&);
    void SetConfigValue(float seconds);  // sets both gaps

    /// Shows a loaded interstitial if the gap has passed. Level 1 ignores the gap, and level 0 only loads one.
    void OnLevelWin(int levelFinished, bool WantInLevelScene);
    /// Shows a loaded interstitial whatever the gap. Calls back once, with whether it was shown.
    void ShowAds(std::function<void(bool)> callback);

    bool IsTimeToShowAd() const { return secondsSinceLastAd() > ShowInterstialAfter_Seconds; }
    void RecordLastAdWatchTime();
    // These compare the highest unlocked level with ShowInterstialAfter_Level.
    static bool LevelConditionMet();  // it is at least that level

    // For testers: these skip one gap and show a toast.
    void _Cheat_TimeToShowAd();
    void _Cheat_TimeToLoadAd();

private:
    double secondsSinceLastAd() const;
    void IntertitialLoadCondition();
    Routine loadAfterGap();
    void Load_InterstitialAD();
    void OnClose_InterstitialAd();

    Ref<AdsProviderBase> provider_;
    double lastTimeShowed_ = 0;
    Routine pendingLoad_;
};

}  // namespace vantorel
