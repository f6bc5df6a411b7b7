#include "rewards/ads/shown_while_ad_ready.h"

#include "core/game_delegates.h"
#include "core/game_utilities.h"

namespace vantorel {

DEFINE_COMPONENT(ShownWhileAdReady)

void ShownWhileAdReady::onWake() {
    GameDelegates::onRewardedAdLoaded().listen(*this, [this](bool loaded) { object().setActive(loaded); });
    GameDelegates::onRewardedAdStartToLoad().listen(*this, [this](bool began) {
        if (began) object().setActive(false);
    });
    GameDelegates::_adsInitlized().listen(*this, [this] { load(); });
    load();
}

void ShownWhileAdReady::load() {
    object().setActive(GameUtilities::IsRewardedVideoAdReady());
    if (!object().active()) GameUtilities::LoadRewardedAd();
}

}  // namespace vantorel
