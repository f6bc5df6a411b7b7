// What a won level contributes to the goals of timed events.
#pragma once
#include <vector>

#include "engine/data/describe.h"

namespace vantorel {

class GameController;

// These numbers are stored in saves, so don't change them.
ENUM(EventGoalTarget, LevelWin = 0, LevelWinNoLose = 1, LevelWinFirstTry = 2, LevelWinStars = 3, LevelWin3Star = 4,
     CoinCollect = 5, ComboCoinCollect = 6, DiamondCollect = 7, DishServed = 8, LikeCollect = 9, CustomerServed = 10,
     TipsCollect = 11, KitchenUpgrade = 12, KeyCollect = 13, TwoXCombo = 14, AnyBoosterUse = 15, Candy_BoosterUse = 16,
     InstaServe_BoosterUse = 17, BurnProof_BoosterUse = 18, DoubleCoin_BoosterUse = 19, MagicDish_BoosterUse = 20,
     InstaCook_BoosterUse = 21, AutoServe_BoosterUse = 22, SendHeartRequest = 23, ThreeXCombo = 24, FourXCombo = 25,
     FiveXCombo = 26)

/// The last won level's collection is in AlwaysAliveScript::lastGameplayCollection.
struct GameplayCollection {
    struct Collection {
        EventGoalTarget goalTarget;
        int amount;
    };
    std::vector<Collection> collections;

    static GameplayCollection of(const GameController&);
};

}  // namespace vantorel
