#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "rewards/claim.h"

namespace vantorel {

/// What the first sign-in pays. The amount is in minutes.
inline const RewardDataType SignInReward{RewardType::InfiniteHeartTime, 10};

/// Whether it was paid under the key before, also on another device of an account that was used here.
bool isSignInRewardPaid(const std::string& paidKey);

/// Pays it, and saves that under the key. Answers null when it was paid before, also on another device.
Answer<Shown> paySignInReward(std::string paidKey, Ref<Object> flyFrom);

}  // namespace vantorel
