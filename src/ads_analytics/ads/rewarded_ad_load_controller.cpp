/*
 * Switches a watch button between its loading object and its ad object, following the load events
 * while it listens and asking for the current state whenever it is enabled, because events raised
 * before then may have been missed.
 */
#include "ads_analytics/ads/rewarded_ad_load_controller.h"

#include "core/game_delegates.h"
#include "core/game_utilities.h"

namespace vantorel {

DEFINE_COMPONENT(RewardedAdLoadController)

void RewardedAdLoadController::onWake() {
    GameDelegates::onRewardedAdLoaded().listen(*this, [this](bool loaded) { CheckAdCallback(loaded); });
    GameDelegates::onRewardedAdStartToLoad().listen(*this, [this](bool began) { CheckAdCallback(!began); });
}

void RewardedAdLoadController::onEnable() { CheckAdCallback(GameUtilities::IsRewardedVideoAdReady()); }

void RewardedAdLoadController::CheckAdCallback(bool IsLoaded) {
    if (LoadingObject) LoadingObject->setActive(!IsLoaded);
    if (AdObject) AdObject->setActive(IsLoaded);
}

}  // namespace vantorel
