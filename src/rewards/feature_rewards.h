// The rewards of a feature that pays a plain list, which its downloaded table can replace.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "leveldata/sheets/event_names.h"

namespace vantorel {

/// Returns the feature's downloaded rewards. While there are none that can be paid, it returns `builtIn`.
const std::vector<RewardDataType>& rewardsOf(QNL_Events feature, const std::vector<RewardDataType>& builtIn);

}  // namespace vantorel
