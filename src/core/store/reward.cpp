/*
 * Writes a reward's amount as text: a plain number, or minutes for unlimited boosters, after the
 * remote configuration had its say.
 */
#include "core/store/reward.h"

#include "core/game_utilities.h"
#include "core/service.h"
#include "core/time/base_timer.h"

namespace vantorel {

bool RewardDataType::IsInifiniteType(RewardType type) {
    // Relies on the numbers 51 to 54 being consecutive. InfiniteHeartTime is 20 and falls outside.
    return type >= RewardType::NoBurnInfinite && type <= RewardType::AutoServeInfinite;
}

std::string RewardDataType::GetAmountString() const {
    if (!IsInifiniteType()) return std::to_string(Amount);
    return service<TimeUnits>().minutes(GameUtilities::GetRemoteConfigRewardAmount(remoteConfigType, Amount));
}

}  // namespace vantorel
