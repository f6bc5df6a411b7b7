// Reports the lava quest to analytics.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"

namespace vantorel {

struct FrozenQuestReports {
    static void StartEvent();
    static void CollectTargetEvent(int rank);  // the player has reached this stone; the first is 0
    static void EventComplete(const std::vector<RewardDataType>& rewards = {});
};

}  // namespace vantorel
