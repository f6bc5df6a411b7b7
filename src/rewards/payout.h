// Rewards that are already stored and are being shown to the player.
#pragma once
#include <memory>
#include <vector>

#include "core/service.h"
#include "core/services/ads_service.h"
#include "rewards/claim.h"

namespace vantorel {

/// The code that shows the rewards holds the Payout. The show is over when the last shared_ptr is released.
class Payout : public std::enable_shared_from_this<Payout> {
public:
    Payout(RewardSource, std::vector<RewardDataType> stored, bool doubling);
    ~Payout();
    Payout(const Payout&) = delete;

    const RewardSource source;
    const std::vector<RewardDataType>& rewards() const { return rewards_; }  // one entry for each type

    const Shown& shown() const { return shown_; }  // see claim.h
    /// Shows it as `claim` does. Call it when an animation should come before the rewards.
    static Shown show(std::shared_ptr<Payout>);

    /// Counters leave a reward out until it has landed. The destructor lands all that remain.
    void land(RewardType);

    /// Returns whether a box should offer to double the payout, which it does for a single small reward.
    bool canDouble() const;
    /// Pays the rewards a second time. Further calls do nothing.
    void Double();
    /// Shows an ad that doubles the payout, even if the show has ended by then. `doubled` is called after the payment,
    /// unless the owner has been destroyed.
    void doubleForAd(WatchAdTypes, const Mortal& owner, std::function<void()> doubled);

private:
    friend std::shared_ptr<Payout> claimWithoutShowing(const RewardSource&, const std::vector<RewardDataType>&,
                                                       const ClaimMark&);
    friend Shown showStored(const RewardSource&, const std::vector<RewardDataType>&);
    void report() const;

    std::vector<RewardDataType> rewards_, flying_;
    bool doubling_;
    Mortal inputLock_;  // locks the input while a claim flies
    Shown shown_ = std::make_shared<Signal<>>();
};

/// Stores like `claim`, for a panel that shows the rewards itself.
std::shared_ptr<Payout> claimWithoutShowing(const RewardSource&, const std::vector<RewardDataType>&, const ClaimMark&);

/// The service that shows payouts, in a box or flying to their counters. This default shows nothing.
class RewardShow {
public:
    virtual ~RewardShow() = default;
    virtual void show(std::shared_ptr<Payout>) {}
    /// Lets spent coins or diamonds fly from their counter to the purchase.
    virtual void showSpent(RewardType, Object& /*bought*/) {}
};

/// Raised once for each payment that has a header. Doubling counts as a second payment.
struct RewardsPaid : Signal<const RewardSource&, const std::vector<RewardDataType>&> {};

/// Raised in the transaction of a payment, after its mark and its receipts. While a script plays, it is an error if
/// none of them reaches the player's other devices, unless the source says `.onEachDevice = true`
/// (playtest/payment_check.h).
struct ClaimStored : Signal<const RewardSource&> {};

}  // namespace vantorel
