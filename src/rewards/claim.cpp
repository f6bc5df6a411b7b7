/*
 * Pays in two steps: the rewards are saved in one transaction, then a Payout goes to the service
 * that shows them. The list is first merged to one entry for each type. The Payout counts these
 * amounts as on the way until they land. When its last holder lets go, it lands what is left,
 * drops its input lock and raises the signal, so a show that is cut short ends like a complete
 * one.
 */
#include "rewards/claim.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/game_utilities.h"
#include "core/services/rewarded_ad.h"
#include "core/store/my_db.h"
#include "core/store/receipts.h"
#include "core/store/shown_balance.h"
#include "core/store/sprefs.h"
#include "engine/base/thread_pool.h"
#include "engine/input/input.h"
#include "rewards/payout.h"

namespace vantorel {
namespace {

constexpr int CoinsWorthAnAd = 200, DiamondsWorthAnAd = 4;  // only smaller amounts can be doubled

void requireNotNegative(RewardType type, int amount) {
    if (amount < 0)
        throw std::invalid_argument("a reward can't be negative: " + std::to_string(amount) + " " + nameOf(type));
}

/// Returns one entry for each reward type, with the remote configuration's amounts filled in.
std::vector<RewardDataType> merged(const std::vector<RewardDataType>& given) {
    std::vector<RewardDataType> rewards;
    for (RewardDataType reward : given) {
        if (reward.IsInifiniteType())
            reward.Amount = GameUtilities::GetRemoteConfigRewardAmount(reward.remoteConfigType, reward.Amount);
        // The amount is now final. RewardView and a second merge look it up again, so the type it
        // was looked up by must not stay.
        reward.remoteConfigType = RewardConfigType::Default;
        requireNotNegative(reward.rewardType, reward.Amount);
        // Coins 50, diamonds 2 and coins 30 become coins 80 and diamonds 2, in the order of first
        // appearance. A sum beyond the range of int throws.
        auto same = std::ranges::find(rewards, reward.rewardType, &RewardDataType::rewardType);
        if (same == rewards.end())
            rewards.push_back(reward);
        else if (__builtin_add_overflow(same->Amount, reward.Amount, &same->Amount))
            throw std::invalid_argument("the amounts of " + nameOf(reward.rewardType) + " overflow");
    }
    return rewards;
}

void store(const RewardSource& source, const std::vector<RewardDataType>& rewards, const ClaimMark& mark) {
    SPrefs::transaction([&] {
        if (mark) mark();  // first, so that no listener learns of a balance that is then rolled back
        for (const std::string& receipt : source.receipts) Receipts::add(receipt);
        // With an empty list the mark and the receipts are still written, but no one is told of a
        // claim.
        if (!rewards.empty()) state<ClaimStored>().raise(source);
        for (const RewardDataType& reward : rewards)
            MyDB::SaveRewardData(reward.rewardType, reward.Amount, source.paidBy);
    });
}

}  // namespace

std::shared_ptr<Payout> claimWithoutShowing(const RewardSource& source, const std::vector<RewardDataType>& given,
                                            const ClaimMark& mark) {
    std::vector<RewardDataType> rewards = merged(given);
    // One known receipt is enough to drop the whole list, even if the others are new.
    if (std::ranges::any_of(source.receipts, Receipts::has)) rewards.clear();
    store(source, rewards, mark);
    auto payout = std::make_shared<Payout>(source, rewards, source.allowDouble);
    payout->report();
    return payout;
}

Shown claim(const RewardSource& source, const std::vector<RewardDataType>& given, const ClaimMark& mark) {
    return Payout::show(claimWithoutShowing(source, given, mark));
}

Shown showStored(const RewardSource& source, const std::vector<RewardDataType>& stored) {
    auto payout = std::make_shared<Payout>(source, merged(stored), false);
    payout->report();
    return Payout::show(std::move(payout));
}

// `flying_` is copied from `rewards_`, so `rewards_` must be declared before it. What is added to
// RewardsOnTheWay here is taken off again by `land`.
Payout::Payout(RewardSource from, std::vector<RewardDataType> stored, bool doubling)
    : source(std::move(from)), rewards_(std::move(stored)), flying_(rewards_), doubling_(doubling) {
    for (const RewardDataType& reward : rewards_) state<RewardsOnTheWay>().amounts[reward.rewardType] += reward.Amount;
}

Payout::~Payout() {
    while (!flying_.empty()) land(flying_.back().rewardType);
    state<Input>().locks.drop(inputLock_);
    // The signal is deferred, because the payout's holder may be in the middle of being destroyed with its scene.
    state<ThreadPool>().post([shown = shown_] { shown->raise(); });
}

Shown Payout::show(std::shared_ptr<Payout> payout) {
    // Taken before the payout is moved away, because it may already be destroyed when the service
    // returns.
    Shown shown = payout->shown_;
    if (payout->source.flyFrom) state<Input>().locks.take(payout->inputLock_);
    guard("showing rewards", [&] { service<RewardShow>().show(std::move(payout)); });
    return shown;
}

void Payout::report() const {
    if (!source.header.empty()) state<RewardsPaid>().raise(source, rewards_);
}

void Payout::land(RewardType type) {
    auto landed = std::ranges::find(flying_, type, &RewardDataType::rewardType);
    // A type that has already landed is ignored, so its amount isn't subtracted twice.
    if (landed == flying_.end()) return;
    state<RewardsOnTheWay>().amounts[type] -= landed->Amount;
    flying_.erase(landed);
}

bool Payout::canDouble() const {
    if (doubling_ && source.doublesAll) return true;
    if (!doubling_ || rewards_.size() != 1) return false;
    const RewardDataType& only = rewards_.front();
    // 199 coins can be doubled, 200 can't.
    if (only.rewardType == RewardType::Coin) return only.Amount < CoinsWorthAnAd;
    if (only.rewardType == RewardType::Diamond) return only.Amount < DiamondsWorthAnAd;
    return !only.IsInifiniteType() && only.Amount == 1;
}

void Payout::Double() {
    // Clearing the flag first lets the doubling happen once at most, however often this is called.
    if (!std::exchange(doubling_, false)) return;
    // `rewards_` still holds the single amounts, so this saves them a second time. They are
    // multiplied only at the end of the loop: 50 coins add 50 to the save and 50 to those on the
    // way, then read 100.
    store({.onEachDevice = true}, rewards_, NoMark);
    report();
    for (RewardDataType& reward : rewards_) {
        state<RewardsOnTheWay>().amounts[reward.rewardType] += reward.Amount;
        auto flying = std::ranges::find(flying_, reward.rewardType, &RewardDataType::rewardType);
        // The first amount has landed already, so only the second one is left to fly.
        if (flying == flying_.end())
            flying_.push_back(reward);
        else
            flying->Amount += reward.Amount;
        reward.Amount *= 2;
    }
}

void Payout::doubleForAd(WatchAdTypes type, const Mortal& owner, std::function<void()> doubled) {
    if (!doubling_) return;
    RewardSource again = source;
    again.allowDouble = false;
    again.paidBy = std::source_location::current();
    // The first payment has saved these receipts, and a new claim that carried them would find
    // them and pay nothing.
    again.receipts.clear();
    again.onEachDevice = true;
    // The pointer is weak, so that an ad that earns nothing doesn't keep the show from ending.
    watchAdFor(type,
               [weak = weak_from_this(), again, rewards = rewards_, alive = Ref(&owner), doubled = std::move(doubled)] {
                   // While the show lasts, the payout doubles in place. If it has ended during the
                   // ad, the same amounts are paid as a new claim with its own show.
                   if (const auto payout = weak.lock())
                       payout->Double();
                   else
                       claim(again, rewards, NoMark);
                   // The owner can be destroyed while the ad runs, and then its callback is
                   // skipped.
                   if (alive) doubled();
               });
}

}  // namespace vantorel
