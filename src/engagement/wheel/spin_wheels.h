// The rules of the spin wheels: one free spin of the Lucky wheel a day, and bought spins of the three others. They work
// without the popup, which is SpinnerEventHandler.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "leveldata/sheets/sheet_tables.h"
#include "rewards/payout.h"

namespace vantorel {

ENUM(SpinnerType, None = 0, Lucky = 1, Premium = 2, Diamond = 3, Booster = 4)

/// A spin whose reward is already stored. Whoever shows it turns the wheel, and then passes `payout` to the RewardShow.
struct Spin {
    SpinnerType wheel;
    int slice;
    std::shared_ptr<Payout> payout;
};

class SpinWheels {
public:
    static constexpr int JackpotID = 0;  // the slice that only every fifth bought spin reaches
    static constexpr int SpinsForJackpot = 5;
    static constexpr int UnlockLevel = 10;

    static bool IsUnlocked();
    static bool isOffered(SpinnerType);  // false if its downloaded sheet has fewer than two slices
    /// Returns the built-in slices of a wheel that isn't offered, for spins that were bought before.
    static const std::vector<SpinWheelRewardData>& slicesOf(SpinnerType);
    /// The chance of each slice in a spin without a forced jackpot. They add up to 1.
    static std::vector<double> chancesOf(SpinnerType);
    /// Draws a slice other than the jackpot. The wheel needs at least two slices.
    static int GetRewardAsProbability(const std::vector<SpinWheelRewardData>&);

    // ---- the free spin
    static bool IsFreeSpinAvailable();
    static Span untilFreeSpin();
    /// Returns a spin without a payout if none is available.
    static Spin spinForFree();

    // ---- bought spins
    static int GetCounterForPurchaseSpin(SpinnerType);  // since the last jackpot
    static void countPurchasedSpins(SpinnerType, int spins);
    /// Counts, draws and pays one spin.
    static Spin spinBought(SpinnerType);
    static std::string productOf(SpinnerType);
    /// Raised when the store has delivered a spin. If no listener takes its payout, the reward is shown without the
    /// wheel.
    static Signal<Spin&>& spinDelivered();

    static void start();  // registers the products
    static void reportStart();
};

/// A like for the wheel. It costs the free spin of the next 24 hours, and five likes fill the bar.
class LikeFreeSpinScript {
public:
    static constexpr int timeInMinutes = 1440, MostLikes = 5;

    static int GetProgress();
    static bool canLike();
    static void OnLikeButtonClicked();  // does nothing unless canLike()
};

}  // namespace vantorel
