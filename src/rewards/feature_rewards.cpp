/*
 * Picks the downloaded list if its sheet exists and is not empty. The result is a reference, so
 * `builtIn` must outlive it.
 */
#include "rewards/feature_rewards.h"

#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {

const std::vector<RewardDataType>& rewardsOf(QNL_Events feature, const std::vector<RewardDataType>& builtIn) {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<EventRewardClassWithOutRank>(feature);
    return sheet && !sheet->rewardList.empty() ? sheet->rewardList : builtIn;
}

}  // namespace vantorel
