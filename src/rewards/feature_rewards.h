// The rewards of a feature that pays a plain list, which its downloaded table can replace.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "leveldata/sheets/event_names.h"

namespace vantorel {

/// Returns the feature's downloaded rewards, or `builtIn` if there are none or one of them is invalid.
const std::vector<RewardDataType>& rewardsOf(QNL_Events feature, const std::vector<RewardDataType>& builtIn);

}  // namespace vantorel
