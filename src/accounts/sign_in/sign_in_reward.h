#pragma once
#include "core/store/reward.h"

namespace vantorel {

/// What the first sign-in from the login popup pays. The amount is in minutes.
inline const RewardDataType SignInReward{RewardType::InfiniteHeartTime, 10};

}  // namespace vantorel
