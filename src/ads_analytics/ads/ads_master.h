// The overlay that covers the screen while the player waits for an ad, a sync or a leaderboard:
//
//     AdsMaster::instance->OnAdLoadingScreen(AdsMaster::Loading);
//     co_await sync();
//     AdsMaster::instance->OffAdLoadingScreen();
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

/// It outlives scenes, blocks touches and the back key, and closes itself when its caller takes too long.
class AdsMaster : public Component {
    COMPONENT(AdsMaster, AdLoadingScreen, loadingText, ClosingTime)

    static inline Ref<AdsMaster> instance;
    static const char* const LeaderBoard;
    static const char* const Loading;
    static const char* const AdLoading;

    /// Takes an English text and translates it. Opening it again changes the text but doesn't extend the timeout.
    void OnAdLoadingScreen(const std::string& loadtext);
    void OffAdLoadingScreen();
    bool IsLoadingScreenActive() const { return AdLoadingScreen->active(); }
    /// False once it has closed, or another caller has opened it with another text.
    bool isShowing(const std::string& loadtext) const { return IsLoadingScreenActive() && shownText_ == loadtext; }

    Ref<Object> AdLoadingScreen;
    Ref<Text> loadingText;
    float ClosingTime = 10;           // real seconds until it closes itself; every close resets it to 20
    bool IsWatchAdLoadStart = false;  // the player waits for the rewarded ad that loads next

    void onWake() override;
    void onUpdate(float) override;

private:
    void RewardedAdLoadStartCallback(bool isLoadingActive);
    std::string shownText_;  // in English
    bool openedByLoad_ = false;
};

}  // namespace vantorel
