/*
 * Refuses the whole list if a single amount is too low, and logs just the first such entry; an
 * empty list is refused without a message.
 */
#include "rewards/downloaded_rewards.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"

namespace vantorel {

bool isPayable(const std::vector<RewardDataType>& rewards, const std::string& feature) {
    const auto bad = std::ranges::find_if(rewards, [](const RewardDataType& reward) { return reward.Amount < 1; });
    if (bad == rewards.end()) return !rewards.empty();
    DebugClass::DebugErrorMessage(feature + " ABTesting Wrong Format: " + std::to_string(bad->Amount) + " " +
                                  nameOf(bad->rewardType));
    return false;
}

}  // namespace vantorel
