#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "rewards/claim.h"

namespace vantorel {

/// What the first sign-in pays. The amount is in minutes.
inline const RewardDataType SignInReward{RewardType::InfiniteHeartTime, 10};

/// Pays it, and saves that under the key. Returns null when it was paid before.
Shown paySignInReward(const std::string& paidKey, Object* flyFrom);

}  // namespace vantorel
