#include "core/store/reward.h"

#include "core/game_utilities.h"

namespace vantorel {

bool RewardDataType::IsInifiniteType(RewardType type) {
    return type >= RewardType::NoBurnInfinite && type <= RewardType::AutoServeInfinite;
}

std::string RewardDataType::GetAmountString() const {
    if (!IsInifiniteType()) return std::to_string(Amount);
    return std::to_string(GameUtilities::GetRemoteConfigRewardAmount(remoteConfigType, Amount)) + " min";
}

}  // namespace vantorel
