// The enumerations whose members settings sheets name. Saves hold their names and numbers, so neither may change.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// The variants of an event, each with its own rewards.
ENUM(SidePanels, MainPanel, Booster, Gem)

ENUM(EventGoalTarget, LevelWin = 0, LevelWinNoLose = 1, LevelWinFirstTry = 2, LevelWinStars = 3, LevelWin3Star = 4,
     CoinCollect = 5, ComboCoinCollect = 6, DiamondCollect = 7, DishServed = 8, LikeCollect = 9, CustomerServed = 10,
     TipsCollect = 11, KitchenUpgrade = 12, KeyCollect = 13, TwoXCombo = 14, AnyBoosterUse = 15, Candy_BoosterUse = 16,
     InstaServe_BoosterUse = 17, BurnProof_BoosterUse = 18, DoubleCoin_BoosterUse = 19, MagicDish_BoosterUse = 20,
     InstaCook_BoosterUse = 21, AutoServe_BoosterUse = 22, SendHeartRequest = 23, ThreeXCombo = 24, FourXCombo = 25,
     FiveXCombo = 26)

ENUM(SeasonPassState, NONE, NORMAL, PURCHASED)  // the track of the season pass
ENUM(SeasonPassRewardType, SINGLE, DOUBLE, GIFTBOX)

ENUM(ChestHuntType, CoinHunt, DishHunt, LikeHunt, MagicHunt, InstaCookHunt, CustomerServeHunt, LevelCompleteHunt)
ENUM(MyHarvestType, DishHarvest, CookingHarvestDish, CookingHarvestCoin, CookingHarvestCustomer, CookingHarvest3XCombo,
     CookingHarvest4XCombo, CookingHarvest5XCombo)

/// The kinds of cell on the dice board, and what a cell can give.
ENUM(DiceEventProbType, BlankSpace, CoinPlace, NormalBoosterPlace, GemPlace, MystryBoxPlace, KeyPlace)
ENUM(DiceReward, Coin, Diamond, MagicBooster, InstaServe, CandyBooster, InstaCook, NoBurn, TwoXCoin,
     ExtraChanceCustomer, ExtraChanceTime, ExtraChanceThreeConstraint, InfiniteHeartTime, Key = 22, GiftBox = 23)

ENUM(Achievements, ServeCustomers, ServeDishes, WithoutFailedLevel, UseAnyPowerups, Make3Combos, Make4Combos,
     CompleteLevelWitoutlossingAnyCustomer, PlayFor7Days, CollectLikes, UseCandy, CompleteDailyTask, EarnTips,
     EarnCoins, SpendCoinsForUpgrade, CompleteAllUpgradesForRestaurant, Play1hourStraight, SpendDiamonds,
     WinLevelsInRowWithoutburningAnything, WinLevelsInRowWithoutputtingDishInDustbin, WinLevelsInaDay, WinwithInstacook,
     Winwith2xcoins, WinwithNoburn, WinwithMagicserve, WinwithAutoserve)
ENUM(DailyTaskRewardType, ChestReward, SingleTaskReward, WatchAdRewardComplete)
ENUM(QNL_Spinner, Free, Purchase, Booster, Diamond)

ENUM(SaleOfferCardType, free = 1, watchAd = 2, InAppPurchase = 3)
ENUM(SaleOfferInAppBundleName, small_1, small_2, medium_1, large_1, NoBundle = 100)
ENUM(VipOfferType, None, Daily, Weekly, Monthly)
ENUM(VIPType, PurchaseRewards, DailyRewards)

}  // namespace vantorel
