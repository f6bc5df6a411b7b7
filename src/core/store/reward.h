// The types of reward, and an amount of one.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

// Saves and servers hold these names and numbers, so neither may change.
ENUM(RewardType, Coin = 0, Diamond = 1, MagicBooster = 2, InstaServe = 3, CandyBooster = 4, InstaCook = 5, NoBurn = 6,
     TwoXCoin = 7, ExtraChanceCustomer = 8, ExtraChanceTime = 9, ExtraChanceThreeConstraint = 10, BronzeCard = 11,
     SilverCard = 12, GoldCard = 13, PinkCard = 14, Dish1 = 15, Dish2 = 16, Dish3 = 17, Dish4 = 18, BadFood = 19,
     InfiniteHeartTime = 20, GrossaryFood1 = 21, GrossaryFood2 = 22, GrossaryFood3 = 23, GrossaryFood4 = 24,
     GrossaryFood5 = 25, Spoon = 26, Flower = 27, AutoServeBooster = 28, DishHarvestTarget = 29, Key = 30,
     CookingHarvestTarget = 31, _3xComboTarget = 32, _4xComboTarget = 33, _5xComboTarget = 34, CustomerTarget = 35,
     Spring = 36, Like = 37, CollectionCards = 38, WildCards = 39, WildCardTokens = 40, CookPassStar = 41,
     EmptySpot = 50, NoBurnInfinite = 51, InstaCookInfinite = 52, TwoXCoinInfinite = 53, AutoServeInfinite = 54,
     NormalHeart = 55, SpoonPass = 42, DuskmoorPass = 43)

/// Selects the value of the remote configuration that replaces an amount.
ENUM(RewardConfigType, Default = 0, RemoteConfigType1 = 1, RemoteConfigType2 = 2, RemoteConfigType3 = 3)

struct RewardDataType {
    RewardType rewardType = RewardType::Coin;
    int Amount = 0;  // in minutes for timed rewards
    RewardConfigType remoteConfigType = RewardConfigType::Default;
    RECORD(RewardDataType, rewardType, Amount, remoteConfigType)

    /// True for a booster that is unlimited for some minutes, but not for unlimited lives.
    static bool IsInifiniteType(RewardType);
    bool IsInifiniteType() const { return IsInifiniteType(rewardType); }
    std::string GetAmountString() const;  // "30"; "30 min" in the player's language
};

}  // namespace vantorel
