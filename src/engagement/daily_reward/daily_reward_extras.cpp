/*
 * Pays small rewards for watched ads and makes each rest afterwards. WatchAdReward checks the rest
 * and starts the ad with GiveRewardAfterWatchAd as its callback, and the callback of that claim
 * sets the timer which rest reads later.
 */
#include "engagement/daily_reward/daily_reward_extras.h"

#include "core/services/rewarded_ad.h"
#include "core/time/global_timer_script.h"
#include "engagement/achievements/achievement_static_class.h"
#include "rewards/claim.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

void GiveRewardAfterWatchAd(const DailyRewardExtra& extra) {
    claim({.header = translatable("Your extra gift!"),
           .box = RewardBoxType::None,
           .allowDouble = false,
           .onEachDevice = true},
          {extra.reward}, [&] {
              // The rest begins in the claim's callback, not when the ad is requested, so an ad
              // that pays nothing costs no rest.
              GlobalTimerScript::SetTimer(extra.timer, DailyRewardExtras::TimeInMintues);
              if (extra.reward.rewardType == RewardType::Coin)
                  AchievementStaticClass::AddAmount(Achievements::EarnCoins, extra.reward.Amount);
          });
}

}  // namespace

Span DailyRewardExtra::rest() const { return GlobalTimerScript::GetTimer(timer).left; }

// The array is static, so the reference that the ad's callback keeps to an extra stays valid
// however long the ad runs.
const std::array<DailyRewardExtra, 3>& DailyRewardExtras::all() {
    static const std::array<DailyRewardExtra, 3> Extras{{{"FreeWatchAd1", {RewardType::NoBurn, 1}},
                                                         {"FreeWatchAd2", {RewardType::Diamond, 3}},
                                                         {"FreeWatchAd3", {RewardType::Coin, 100}}}};
    return Extras;
}

void DailyRewardExtras::WatchAdReward(int index) {
    const DailyRewardExtra& extra = all().at(size_t(index));
    if (extra.rest() > Span{}) return;
    watchAdFor(WatchAdTypes::DailyRewardWatchAd, [&extra] { GiveRewardAfterWatchAd(extra); });
}

}  // namespace vantorel
