/*
 * Merges rewards into a running list by type: a known type grows by the new amount, and an unknown
 * one is appended, so types keep the order of their first appearance.
 */
#include "events/framework/reward_sums.h"

#include <algorithm>

namespace vantorel {

void addRewards(std::vector<RewardDataType>& sums, const std::vector<RewardDataType>& more) {
    for (const RewardDataType& reward : more) {
        const auto same = std::ranges::find(sums, reward.rewardType, &RewardDataType::rewardType);
        if (same == sums.end())
            sums.push_back({reward.rewardType, reward.Amount});
        else
            same->Amount += reward.Amount;
    }
}

}  // namespace vantorel
