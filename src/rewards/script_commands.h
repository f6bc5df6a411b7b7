#pragma once
#include <vector>

#include "core/store/reward.h"
#include "engine/script/arguments.h"

namespace vantorel {

/// Registers the script commands of the rewards module.
void addRewardCommands();

/// Parses pairs of type and amount, such as `Coin 50 Diamond 2`, from argument `from` on.
std::vector<RewardDataType> rewardsIn(const Arguments&, size_t from);

}  // namespace vantorel
