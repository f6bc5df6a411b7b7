// Tells the rewards that the save keeps from those that only a running event or another feature can store.
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"

namespace vantorel {

/// Returns whether MyDB::SaveRewardData always stores rewards of this type. False for an unknown type.
bool isAlwaysStocked(RewardType);

}  // namespace vantorel
