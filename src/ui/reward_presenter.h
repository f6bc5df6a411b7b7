// Hands a reward to the player.
#pragma once
#include <functional>
#include <string>

#include "core/store/my_db.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "core/vantorel.h"

namespace vantorel {

/// Lets the UI module call `claim`. The rewards module provides this service; the default only stores.
class RewardPresenter {
public:
    virtual ~RewardPresenter() = default;
    /// Saves the reward together with the receipt (core/store/receipts.h) and what `mark` writes, and calls `collected`
    /// when the player has taken it. `source` goes to analytics.
    virtual void GenerateSpecificReward(const RewardDataType& reward, const std::string& /*header*/,
                                        const std::string& /*source*/, const std::string& receipt,
                                        const std::function<void()>& mark, std::function<void()> collected) {
        if (mark) SPrefs::transaction(mark);
        Receipts::add(receipt);
        MyDB::SaveRewardData(reward.rewardType, reward.Amount);
        collected();
    }
};

}  // namespace vantorel
