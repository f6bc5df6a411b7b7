#include "rewards/catalogue/reward_view.h"

#include "core/game_utilities.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(RewardView)

void RewardView::Show(const RewardDataType& reward) {
    picture->picture = service<RewardCatalogue>().GetRewardSprite(reward.rewardType);
    unlimited->setActive(reward.IsInifiniteType());
    const int number = reward.IsInifiniteType()
                           ? GameUtilities::GetRemoteConfigRewardAmount(reward.remoteConfigType, reward.Amount)
                           : reward.Amount;
    amount->text = std::to_string(number);
    if (reward.IsInifiniteType() || reward.rewardType == RewardType::InfiniteHeartTime)
        amount->text += " " + GetLocalizedString("min");
}

}  // namespace vantorel
