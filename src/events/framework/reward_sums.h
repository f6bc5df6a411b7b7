// Adds up the rewards of several steps, so that each type is shown once.
#pragma once
#include <vector>

#include "core/store/reward.h"

namespace vantorel {

/// Adds rewards to a list that has one entry for each type.
void addRewards(std::vector<RewardDataType>& sums, const std::vector<RewardDataType>& more);

}  // namespace vantorel
