// Counts what the player earns in the running level, and calculates the level's payout.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "leveldata/level_config.h"

namespace vantorel {

class CustomerMaster;

class LevelCounters {
public:
    LevelTarget targetKind = LevelTarget::COINS;
    int TargetValue = 0;
    bool TwoXBooster = false;  // doubles coins
    Signal<> changed;          // raised when a count or the time changes, for the HUD

    // These update the counts. All but AddDishesToPocket also raise a LevelEvent.
    int AddCoinsToPocket(int coins);  // returns the coins that were added, which the booster may double
    void AddDishesToPocket(int dishes);
    void AddLikesToPocket(int likes);
    void AddTip(int coins, CustomerMaster&);
    void DishServed(const std::string& code, CustomerMaster&);
    void CustomerServed(CustomerMaster&);

    int GetCurrentAchievedValue() const;  // coins, dishes or likes, depending on targetKind
    bool isTargetReached() const { return GetCurrentAchievedValue() >= TargetValue; }

    // ---- what the level pays
    int AchievedTargetValueF() const;  // returns the coins to pay, and logs their breakdown
    int GetTotalCoinsWithoutTwoX() const;
    int GetExtraCoinsEarnedByTwoX() const;
    int GetTotalCoinsAchievedAsPerTarget() const;  // the total that timed events count

    int GetTotalDishAchieved() const { return AchievedTargetValueDish; }
    int GetTotalLikeAchieved() const { return AchievedTargetValueLikes; }
    int GetCustomerServerd() const { return totalCustomerServed; }
    int GetDishServerd() const { return totalDishServed; }

private:
    int AchievedTargetValue = 0, extraCoinEarnedByTwoXBooster = 0;  // coins
    int AchievedTargetValueDish = 0, AchievedTargetValueLikes = 0;
    int earnedTips = 0, totalCustomerServed = 0, totalDishServed = 0;
};

}  // namespace vantorel
