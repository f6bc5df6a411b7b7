#include "rewards/feature_rewards.h"

#include "leveldata/sheets/ab_testing_events_helper.h"
#include "rewards/downloaded_rewards.h"

namespace vantorel {

const std::vector<RewardDataType>& rewardsOf(QNL_Events feature, const std::vector<RewardDataType>& builtIn) {
    const auto* sheet = ABTestingEventsHelper::GetEventData<EventRewardClassWithOutRank>(feature);
    return sheet && isPayable(sheet->rewardList, nameOf(feature)) ? sheet->rewardList : builtIn;
}

}  // namespace vantorel
