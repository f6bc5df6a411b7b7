/*
 * Runs a countdown that drops bubbles into the lane, and fades the lane out while something covers
 * the map. The countdown goes on while the map is covered, since isMapCovered affects only the
 * lane's visibility and touch.
 */
#include "ads_analytics/ads/bubbles/bubble_ad_controller.h"

#include "ads_analytics/ads/ads_master.h"
#include "core/game_utilities.h"
#include "engine/loading/scenes.h"
#include "leveldata/remote/remote_config_controller.h"
#include "progression/upgrades/upgrade_controller.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(BubbleAdController)

namespace {

constexpr int ExtraSecondsBetweenBubbles = 25;
constexpr float FadeSeconds = .15f;

}  // namespace

void BubbleAdController::onWake() {
    state<PopupEvents>().sideButtons.listen(*this, [this](bool shown) { areSideButtonsShown_ = shown; });
}

void BubbleAdController::onStart() {
    StartBubble();
    if (!GameUtilities::IsRewardedVideoAdReady()) GameUtilities::LoadRewardedAd();
}

void BubbleAdController::onPause(bool paused) {
    // A pause discards the countdown, and the return starts it from the beginning.
    if (paused)
        timing_.stop();
    else
        StartBubble();
}

void BubbleAdController::StartBubble() {
    // Ends a running countdown first, so that repeated calls never leave two of them sending
    // bubbles.
    timing_.stop();
    if (state<RemoteConfigController>().AdBubble_Value) timing_ = sendBubbles();
}

Routine BubbleAdController::sendBubbles() {
    for (int count = 1;; count++) {
        // With a setting of 60, the count starts at 1 and reaches 60 after 59 s. It then restarts
        // at -25 and needs 85 s for each later turn. The setting is read every second, so a change
        // applies to the current countdown.
        if (float(count) >= state<RemoteConfigController>().AdBubbleTime_Value) {
            count = -ExtraSecondsBetweenBubbles;
            ShowAdBubble();
        }
        co_await realSeconds(1);
    }
}

void BubbleAdController::ShowAdBubble() {
    // Without a ready ad this turn is lost: the load only helps the next turn, a full countdown
    // later.
    if (!GameUtilities::IsRewardedVideoAdReady())
        GameUtilities::LoadRewardedAd();
    else if (!lastGeneratedbubble_)
        lastGeneratedbubble_ = &create(game().random.pick(adBubbles), lane->object());
}

bool BubbleAdController::isMapCovered() const {
    return !areSideButtonsShown_ || isUpgradeCanvasOn_ || OpenPopupContainer::CheckTutorialIsRunning() ||
           (AdsMaster::instance && AdsMaster::instance->IsLoadingScreenActive()) ||
           (UpgradeController::instance && UpgradeController::instance->IsUpgradePanelOpen());
}

void BubbleAdController::onUpdate(float) {
    lane->touchable = !isMapCovered();
    // Touch switches at once while the alpha follows in real time, so a frame of 0.03 s moves it
    // by 0.2.
    lane->alpha = clamp01(lane->alpha + (lane->touchable ? 1.f : -1.f) * float(gameClock().realDelta) / FadeSeconds);
}

}  // namespace vantorel
