// What the player has earned in the running level, and what it pays.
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
    Signal<> changed;          // a count or the time: the HUD follows

    // Each tells the level's event.
    int AddCoinsToPocket(int coins);  // returns what the player gets, perhaps doubled
    void AddDishesToPocket(int dishes);
    void AddLikesToPocket(int likes);
    void AddTip(int coins, CustomerMaster&);
    void DishServed(const std::string& code, CustomerMaster&);
    void CustomerServed(CustomerMaster&);

    int GetCurrentAchievedValue() const;  // of what the target counts
    bool IsTargetReached() const { return GetCurrentAchievedValue() >= TargetValue; }

    // ---- what the level pays
    int AchievedTargetValueF() const;  // and the log tells from what
    int GetTotalCoinsWithoutTwoX() const;
    int GetExtraCoinsEarnedByTwoX() const;
    int GetTotalCoinsAchievedAsPerTarget() const;  // as events count it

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
