#include "rewards/claim.h"

#include <algorithm>
#include <utility>

#include "core/game_utilities.h"
#include "core/store/my_db.h"
#include "core/store/shown_balance.h"
#include "engine/base/thread_pool.h"
#include "rewards/payout.h"

namespace vantorel {
namespace {

constexpr int CoinsWorthAnAd = 200, DiamondsWorthAnAd = 4;  // more than that is never doubled

/// Copies, so that no claim changes what the next one pays.
std::vector<RewardDataType> merged(const std::vector<RewardDataType>& given) {
    std::vector<RewardDataType> rewards;
    for (RewardDataType reward : given) {
        if (reward.IsInifiniteType())
            reward.Amount = GameUtilities::GetRemoteConfigRewardAmount(reward.remoteConfigType, reward.Amount);
        reward.remoteConfigType = RewardConfigType::Default;
        auto same = std::ranges::find(rewards, reward.rewardType, &RewardDataType::rewardType);
        if (same == rewards.end())
            rewards.push_back(reward);
        else
            same->Amount += reward.Amount;
    }
    return rewards;
}

void store(const std::vector<RewardDataType>& rewards) {
    for (const RewardDataType& reward : rewards) MyDB::SaveRewardData(reward.rewardType, reward.Amount);
}

}  // namespace

Shown claim(const RewardSource& source, const std::vector<RewardDataType>& given) {
    const std::vector<RewardDataType> rewards = merged(given);
    store(rewards);
    return Payout::show(std::make_shared<Payout>(source, rewards, true));
}

Shown showStored(const RewardSource& source, const std::vector<RewardDataType>& stored) {
    return Payout::show(std::make_shared<Payout>(source, merged(stored), false));
}

Payout::Payout(RewardSource from, std::vector<RewardDataType> stored, bool doubling)
    : source(std::move(from)), rewards_(std::move(stored)), flying_(rewards_), doubling_(doubling) {
    for (const RewardDataType& reward : rewards_) state<RewardsOnTheWay>().amounts[reward.rewardType] += reward.Amount;
}

Payout::~Payout() {
    while (!flying_.empty()) land(flying_.back().rewardType);
    // Not at once: what held it may be ending together with its scene.
    state<ThreadPool>().post([shown = shown_] { shown->raise(); });
}

Shown Payout::show(std::shared_ptr<Payout> payout) {
    Shown shown = payout->shown_;
    payout->report();
    guard("showing rewards", [&] { service<RewardShow>().show(std::move(payout)); });
    return shown;
}

void Payout::report() const {
    if (!source.header.empty()) state<RewardsPaid>().raise(source, rewards_);
}

void Payout::land(RewardType type) {
    auto landed = std::ranges::find(flying_, type, &RewardDataType::rewardType);
    if (landed == flying_.end()) return;
    state<RewardsOnTheWay>().amounts[type] -= landed->Amount;
    flying_.erase(landed);
}

bool Payout::canDouble() const {
    if (!doubling_ || rewards_.size() != 1) return false;
    const RewardDataType& only = rewards_.front();
    if (only.rewardType == RewardType::Coin) return only.Amount < CoinsWorthAnAd;
    if (only.rewardType == RewardType::Diamond) return only.Amount < DiamondsWorthAnAd;
    return !only.IsInifiniteType() && only.Amount == 1;
}

void Payout::Double() {
    if (!std::exchange(doubling_, false)) return;
    store(rewards_);
    report();
    for (RewardDataType& reward : rewards_) {
        state<RewardsOnTheWay>().amounts[reward.rewardType] += reward.Amount;
        auto flying = std::ranges::find(flying_, reward.rewardType, &RewardDataType::rewardType);
        if (flying == flying_.end())
            flying_.push_back(reward);
        else
            flying->Amount += reward.Amount;
        reward.Amount *= 2;
    }
}

}  // namespace vantorel
