// Hands a reward to the player.
#pragma once
#include <functional>
#include <string>

#include "core/store/my_db.h"
#include "core/vantorel.h"

namespace vantorel {

/// Provided by the rewards, which show it. Until then it just arrives.
class RewardPresenter {
public:
    virtual ~RewardPresenter() = default;
    /// Stores the reward, and calls `collected` when the player has taken it. `source` goes to analytics.
    virtual void GenerateSpecificReward(const RewardDataType& reward, const std::string& /*header*/,
                                        const std::string& /*source*/, std::function<void()> collected) {
        MyDB::SaveRewardData(reward.rewardType, reward.Amount);
        collected();
    }
};

}  // namespace vantorel
