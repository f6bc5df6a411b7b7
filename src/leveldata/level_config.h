// The definition of a sub-level: its target, its constraints and the customers' orders. Each level has three.
#pragma once
#include <vector>

#include "leveldata/order.h"

namespace vantorel {

ENUM(LevelTarget, COINS = 0, DISHES = 1, LIKES = 2)
ENUM(MainConstraint, CUSTOMERS = 0, TIME = 1)
ENUM(SpecialConstraint, NO_CONSTRAINT = 0, NO_BURN = 1, NO_DUSTBIN = 2, NO_CUSTOMER_LEFT = 3)
ENUM(DifficultyType, Easy = 0, Medium = 1, Hard = 2, Entertainment = 3, SuperHard = 4)
ENUM(RecommandedBooster, NoBurn = 0, TwoXCoin = 1, InstaCook = 2, AutoServe = 3, None = 4)

struct LevelConfig {
    int TruckNo = 0;                    // 0 for an event's level
    int GlobleLevel = 0, SubLevel = 0;  // levels are numbered across all trucks, sub-levels from 1 to 3
    std::string kitchen;                // an event's kitchen; empty for the truck's own
    std::string kitchenToOpen() const;

    LevelTarget levelTarget = LevelTarget::COINS;
    int targetValue = 0;
    MainConstraint mainConstraint = MainConstraint::CUSTOMERS;
    int constraintValue = 0;  // a number of customers or of seconds
    SpecialConstraint specialConstraint = SpecialConstraint::NO_CONSTRAINT;

    std::vector<Order> orders;           // in order of arrival; repeats if there are more customers
    float firstCustomerSpawnTime = .5f;  // seconds before each customer
    int initialCustomerSpawns = 2;       // how many customers arrive at the start without nextCustomerTime
    float nextCustomerTime = 0;
    float customerWaitTime = 0;  // patience in seconds; 0 means the default of 24
    int BurnTime = 0;            // in seconds; 0 means the burn time of each item

    int gemsReward = 1;
    bool Key = false;  // true if winning this sub-level gives the level's key
    DifficultyType difficulty = DifficultyType::Easy;
    bool isHard() const { return difficulty == DifficultyType::Hard || difficulty == DifficultyType::SuperHard; }
    bool AutoUpgradeOpen = true;  // the start popup ignores it and asks TruckTuning
    RecommandedBooster Booster_Recommandation = RecommandedBooster::None;

    RECORD(LevelConfig, TruckNo, GlobleLevel, SubLevel, kitchen, levelTarget, targetValue, mainConstraint,
           constraintValue, specialConstraint, orders, firstCustomerSpawnTime, initialCustomerSpawns, nextCustomerTime,
           customerWaitTime, BurnTime, gemsReward, Key, difficulty, AutoUpgradeOpen, Booster_Recommandation)

    /// Loads a sub-level from assets/data/levels/. Returns null if it doesn't exist, or if it has an error, which is
    /// reported.
    static const LevelConfig* Load(int level, int subLevel);
    /// Replaces all levels of the truck, or of the events, with this one for the rest of the run. The level generator
    /// uses it to test drafts.
    static void Try(const LevelConfig&);

    // The values to use in the game: those of TruckTuning if it has any, otherwise the fields above.
    LevelTarget _levelTarget() const;
    int _targetValue() const;
    MainConstraint _mainConstraint() const;
    int _constraintValue() const;
    SpecialConstraint _specialConstraint() const;
    int _BurnTime() const;
    float _firstCustomerSpawnTime() const;
    int _initialCustomerSpawns() const { return initialCustomerSpawns; }
    float _customerWaitTime() const;
    float _nextCustomerTime() const;
    int _gemsReward() const;
    const std::vector<Order>& _orders() const;
    RecommandedBooster _Booster_Recommandation() const;
};

}  // namespace vantorel
