// Checks a list of rewards that came with a downloaded table:
//
//     const auto* sheet = ABTestingEventsHelper::GetEventData<EventRewardClassWithOutRank>(QNL_Events::UpdateRewards);
//     const auto& rewards = sheet && isPayable(sheet->rewardList, "UpdateRewards") ? sheet->rewardList : builtIn;
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"

namespace vantorel {

/// Returns false for an empty list, which is what a table has before its sheets arrive, and for an amount below 1,
/// which is logged with the feature's name.
bool isPayable(const std::vector<RewardDataType>&, const std::string& feature);

}  // namespace vantorel
