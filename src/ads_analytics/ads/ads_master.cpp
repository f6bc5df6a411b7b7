/*
 * Runs the waiting overlay, which either a caller or a rewarded ad load can open. One flag
 * remembers which of them did, so that the end of a load closes only its own overlay, while a
 * countdown closes any overlay left open.
 */
#include "ads_analytics/ads/ads_master.h"

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(AdsMaster)

const char* const AdsMaster::LeaderBoard = translatable("Please wait, Leaderboard data fetching...");
const char* const AdsMaster::Loading = translatable("Please wait...");
const char* const AdsMaster::AdLoading = translatable("Ad Loading...");

void AdsMaster::onWake() {
    if (!firstStays(instance, *this)) return;
    GameDelegates::onRewardedAdStartToLoad().listen(*this, [this](bool began) { RewardedAdLoadStartCallback(began); });
}

void AdsMaster::OnAdLoadingScreen(const std::string& loadtext) {
    // A caller that opens over a load's overlay takes it over, so the end of that load no longer
    // closes it.
    openedByLoad_ = false;
    shownText_ = loadtext;
    loadingText->text = GetLocalizedString(loadtext);
    AdLoadingScreen->setActive(true);
    OpenPopupContainer::backKeyLocks().take(*this);
}

void AdsMaster::OffAdLoadingScreen() {
    constexpr float Timeout = 20;
    openedByLoad_ = IsWatchAdLoadStart = false;
    // Reset here and not on opening, so the first overlay gets the initial value and later ones 20
    // seconds.
    ClosingTime = Timeout;
    AdLoadingScreen->setActive(false);
    OpenPopupContainer::backKeyLocks().drop(*this);
}

/// A load leaves the overlay alone when something else opened it, because it may guard a running sync.
void AdsMaster::RewardedAdLoadStartCallback(bool isLoadingActive) {
    if (isLoadingActive && IsWatchAdLoadStart && !IsLoadingScreenActive()) {
        OnAdLoadingScreen(AdLoading);
        // Must follow the opening call, which clears the flag.
        openedByLoad_ = true;
    } else if (!isLoadingActive) {
        IsWatchAdLoadStart = false;
        if (openedByLoad_) OffAdLoadingScreen();
    }
}

void AdsMaster::onUpdate(float) {
    if (!IsLoadingScreenActive()) return;
    // Real time keeps the countdown going while the game clock is held.
    ClosingTime -= gameClock().realDelta;
    if (ClosingTime > 0) return;
    DebugClass::DebugNormalMessage("Auto Turn-Off Ad-Loading Screen");
    OffAdLoadingScreen();
}

}  // namespace vantorel
