/*
 * Shows or hides its object as rewarded ads load or start to load, provided the player has
 * unlocked fromLevel.
 */
#include "rewards/ads/shown_while_ad_ready.h"

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"

namespace vantorel {

DEFINE_COMPONENT(ShownWhileAdReady)

void ShownWhileAdReady::onWake() {
    GameDelegates::onRewardedAdLoaded().listen(*this, [this](bool loaded) { show(loaded); });
    GameDelegates::onRewardedAdStartToLoad().listen(*this, [this](bool began) {
        if (began) object().setActive(false);
    });
    GameDelegates::_adsInitlized().listen(*this, [this] { load(); });
    // Runs after the listeners are set, so that they hear of this load, and covers ads that were
    // initialized earlier.
    load();
}

void ShownWhileAdReady::show(bool ready) { object().setActive(ready && highestLevelUnlocked() >= fromLevel); }

void ShownWhileAdReady::load() {
    show(GameUtilities::IsRewardedVideoAdReady());
    if (!GameUtilities::IsRewardedVideoAdReady()) GameUtilities::LoadRewardedAd();
}

}  // namespace vantorel
