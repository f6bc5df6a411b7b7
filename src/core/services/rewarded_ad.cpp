/*
 * Keeps one request per ad type in the game's state, and hands the ads service a pointer to it
 * through which the reward is paid.
 */
#include "core/services/rewarded_ad.h"

#include <map>
#include <utility>

#include "core/game_utilities.h"
#include "engine/scene/game.h"

namespace vantorel {
namespace {

struct PendingAd : Mortal, IAdRewardProvider {
    WatchAdTypes type = WatchAdTypes::None;
    std::function<void()> pay;
    std::function<void(bool)> started;

    void WatchAds() override { service<AdsService>().WatchAdToGetReward(this, started, type); }
    void GiveAdWatchReward() override {
        // Empties pay before running it, so a second call pays nothing, and pay can itself request
        // another ad of this type.
        if (pay) guard("the reward for an ad", std::exchange(pay, nullptr));
    }
};

// Map entries keep their address when others are added, so the pointer that WatchAds passes on
// stays valid.
struct PendingAds : std::map<WatchAdTypes, PendingAd> {};

}  // namespace

void watchAdFor(WatchAdTypes type, std::function<void()> pay, std::function<void(bool)> started) {
    PendingAd& ad = state<PendingAds>()[type];
    ad.type = type;
    ad.pay = std::move(pay);
    ad.started = std::move(started);
    ad.WatchAds();
}

Until untilRewardedAdIsReady() {
    if (!GameUtilities::IsRewardedVideoAdReady()) GameUtilities::LoadRewardedAd();
    return until(GameUtilities::IsRewardedVideoAdReady);
}

}  // namespace vantorel
