/*
 * Shows the amount of a reward on the button and passes that reward to claim() once the ad allows
 * it.
 */
#include "shop/ads/watch_ad_for_coin_btn.h"

#include "core/services/rewarded_ad.h"
#include "engine/scene/object.h"
#include "rewards/claim.h"
#include "rewards/feature_rewards.h"

namespace vantorel {

DEFINE_COMPONENT(WatchAdForCoinBtn)

const RewardDataType& WatchAdForCoinBtn::reward() const {
    return rewardsOf(QNL_Events::SortOnCoins, upgradeWatchAdData).front();
}

void WatchAdForCoinBtn::onEnable() { watchAdRewardAmount->text = reward().GetAmountString(); }

void WatchAdForCoinBtn::OnClickWatchAdButton() {
    onEnable();  // a table may have arrived since
    // The lambda holds a copy of the reward, so a table that arrives during the ad can't change
    // what is paid.
    watchAdFor(WatchAdTypes::UpdateWatchAd, [given = reward()] {
        claim({.header = "Watch Ad Coins!", .box = RewardBoxType::None}, {given}, NoMark);
    });
}

}  // namespace vantorel
