// What a level asks of the player, and what comes to the counter. A level is played three times, each time with another
// definition.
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
    int TruckNo = 0, GlobleLevel = 0, SubLevel = 0;  // levels count over all trucks, sub-levels from 1 to 3

    LevelTarget levelTarget = LevelTarget::COINS;
    int targetValue = 0;
    MainConstraint mainConstraint = MainConstraint::CUSTOMERS;
    int constraintValue = 0;  // customers, or seconds
    SpecialConstraint specialConstraint = SpecialConstraint::NO_CONSTRAINT;

    std::vector<Order> orders;           // in the order of arrival; more customers begin again with the first
    float firstCustomerSpawnTime = .5f;  // seconds before each customer
    int initialCustomerSpawns = 2;       // customers at the start who follow one another without nextCustomerTime
    float nextCustomerTime = 0;
    float customerWaitTime = 0;  // patience in seconds; 0: the usual 24
    int BurnTime = 0;            // of all that burns; 0: what the kitchen's equipment says

    int gemsReward = 1;
    bool Key = false;  // winning it gives the level's key
    DifficultyType difficulty = DifficultyType::Easy;
    bool isHard() const { return difficulty == DifficultyType::Hard || difficulty == DifficultyType::SuperHard; }
    bool AutoUpgradeOpen = true;  // the start panel leads to a due upgrade first
    RecommandedBooster Booster_Recommandation = RecommandedBooster::None;

    RECORD(LevelConfig, TruckNo, GlobleLevel, SubLevel, levelTarget, targetValue, mainConstraint, constraintValue,
           specialConstraint, orders, firstCustomerSpawnTime, initialCustomerSpawns, nextCustomerTime, customerWaitTime,
           BurnTime, gemsReward, Key, difficulty, AutoUpgradeOpen, Booster_Recommandation)

    /// From assets/data/levels/. Null when there is no such level, or only a faulty one, which is reported.
    static const LevelConfig* Load(int level, int subLevel);
    /// For tools that make levels: in this run the truck has this one alone, whatever its file says.
    static void Try(const LevelConfig&);

    // What holds in play: the fields, unless the truck's tuning knows better.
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
    bool _AutoUpgradeOpen() const;
    RecommandedBooster _Booster_Recommandation() const;
};

}  // namespace vantorel
