/*
 * Fills a reward's picture, badge and amount, and writes timed rewards as minutes and the others
 * as a plain number.
 */
#include "rewards/catalogue/reward_view.h"

#include "core/game_utilities.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "ui/time/time_texts.h"

namespace vantorel {

DEFINE_COMPONENT(RewardView)

void RewardView::Show(const RewardDataType& reward) {
    picture->picture = service<RewardCatalogue>().GetRewardSprite(reward.rewardType);
    unlimited->setActive(reward.IsInifiniteType());
    const int number = reward.IsInifiniteType()
                           ? GameUtilities::GetRemoteConfigRewardAmount(reward.remoteConfigType, reward.Amount)
                           : reward.Amount;
    // Heart time is named separately, so it reads as minutes even if it doesn't count as an
    // infinite type.
    const bool isTime = reward.IsInifiniteType() || reward.rewardType == RewardType::InfiniteHeartTime;
    amount->text = isTime ? minutesText(number) : std::to_string(number);
}

}  // namespace vantorel
