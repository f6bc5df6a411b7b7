// Lets the modules before the shop show what a purchase has granted: a shopping cart rolls in, collects the items and
// lets each fly to its counter:
//
//     for (const RewardDataType& reward : rewards) MyDB::SaveRewardData(reward.rewardType, reward.Amount);
//     service<PurchaseCart>().show(rewards, [] { closeLivesPanel(); });
#pragma once
#include <functional>
#include <vector>

#include "core/service.h"
#include "core/store/reward.h"
#include "core/vantorel.h"

namespace vantorel {

/// The module shop provides it.
class PurchaseCart {
public:
    virtual ~PurchaseCart() = default;
    /// Only shows rewards that the caller has stored in this frame. Calls `done` once, when the cart has left.
    virtual void show(const std::vector<RewardDataType>& /*stored*/, std::function<void()> done) {
        if (done) done();
    }
};

}  // namespace vantorel
