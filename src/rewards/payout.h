// Rewards between the purse, where they already are, and the player's eyes.
#pragma once
#include <memory>
#include <vector>

#include "core/service.h"
#include "rewards/claim.h"

namespace vantorel {

/// Whoever shows it holds it; the show is over when the last one lets go, in whatever way.
class Payout {
public:
    Payout(RewardSource, std::vector<RewardDataType> stored, bool doubling);
    ~Payout();
    Payout(const Payout&) = delete;

    const RewardSource source;
    const std::vector<RewardDataType>& rewards() const { return rewards_; }  // each kind once

    /// Counters hold back what hasn't landed. All has when the show is over.
    void land(RewardType);

    /// A watched ad pays all of it once more. Boxes offer that for small single rewards.
    bool canDouble() const;
    void Double();

private:
    friend Shown claim(const RewardSource&, const std::vector<RewardDataType>&);
    friend Shown showStored(const RewardSource&, const std::vector<RewardDataType>&);
    static Shown show(std::shared_ptr<Payout>);
    void report() const;

    std::vector<RewardDataType> rewards_, flying_;
    bool doubling_;
    Shown shown_ = std::make_shared<Signal<>>();
};

/// Provided by the reward box and the flights. Without them rewards are just there.
class RewardShow {
public:
    virtual ~RewardShow() = default;
    virtual void show(std::shared_ptr<Payout>) {}
    /// Coins or diamonds that were just spent fly from their counter to what they bought.
    virtual void showSpent(RewardType, Object& /*bought*/) {}
};

/// Every payment with a header, once: for the reports. What an ad doubles is paid twice.
struct RewardsPaid : Signal<const RewardSource&, const std::vector<RewardDataType>&> {};

}  // namespace vantorel
