// The free candies of the lollipop store. A refill is ready four hours after the last one was collected, whether the
// game runs or not, and at the first visit of each day.
#pragma once
#include <string>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/object.h"
#include "rewards/claim.h"

namespace vantorel {

class CandyRefill {
public:
    static constexpr int Candies = 5;  // in a refill, and what each upgrade adds to the capacity
    static constexpr Span Slot = Span::hours(1);
    static constexpr int SlotsToWait = 4, SlotsForAd = 2;
    static constexpr int FinishPrice = 60, FirstUpgradePrice = 25, UpgradePriceStep = 50;  // diamonds

    /// Call it on the map. It starts the first countdown, notices the end of one, and brings the refill of the day.
    static void Update();

    static bool IsUnlocked();  // the player's level has the candy booster
    static bool isReady();
    static Span untilReady();
    static int Stored();
    static int Capacity();
    static int collectable();  // how many candies of a refill fit into the store now
    static int UpgradeCost();

    /// Pays the candies that fit, which fly from this object, and starts the next countdown. Returns whether it did.
    static bool Collect(Object& from);
    // These return false when the player has too few diamonds. Each is shown as spent on the object.
    static bool finishNow(Object& button);
    static bool raiseCapacity(Object& button);
    static void skipSlots(int);  // the reward for an ad

    /// Gives the first candies when the player reaches the booster's level.
    static void giveUnlockGift();

    SAVE_KEYS(CandyClaimReady, CandyRefillEnd, NewDayCandyStore, FirstStartCandyStore, AutoAddCandyKey)

private:
    static void startCountdown(Span);
    static void setReady();
};

}  // namespace vantorel
