// The pack that the lives popup sells: unlimited lives for a while, diamonds and boosters.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"

namespace vantorel {

inline constexpr const char* LivesPackProduct = "lives_pack";

/// Returns the rewards of this many packs. More packs don't extend the unlimited lives.
std::vector<RewardDataType> livesPack(int quantity = 1);

/// Registers what the pack grants.
void sellLivesPack();

}  // namespace vantorel
