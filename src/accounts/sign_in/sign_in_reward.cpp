#include "accounts/sign_in/sign_in_reward.h"

#include "core/store/sprefs.h"

namespace vantorel {

Shown paySignInReward(const std::string& paidKey, Object* flyFrom) {
    if (SPrefs::HasKey(paidKey)) return nullptr;
    return claim({.box = RewardBoxType::None, .flyFrom = flyFrom, .allowDouble = false}, {SignInReward},
                 [&] { SPrefs::SetBool(paidKey, true); });
}

}  // namespace vantorel
