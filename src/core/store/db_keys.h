// The save keys that core itself or many modules use. A feature declares its own keys beside its code: see save_key.h.
#pragma once
#include <string>

#include "core/store/save_key.h"

namespace vantorel {

/// The timers that MyDB stores. A member's name is its save key.
ENUM(TimerKeys, UnlimitedPlayTimeTimer = 0, LifeTimer = 1, DailyTaskHoursCounter = 2, SaleOffer = 3, NoburnTimer = 4,
     InstaCookTimer = 5, TwoXCoinTimer = 6, AutoServeTimer = 7)

struct DBKeys {
    // Progress and lives.
    SAVE_KEYS(LifeStorage, UnlimitedPlayTime, LastTruckUnlocked, LastPlayedLevel, TotalKeysToCollect, BoxKeyCounter,
              LastHighestLevelCompleted, LastHighestLevelPlayed, LastHighestLevelUnlocked, AllLevelCompleted)

    // The stocks that MyDB counts.
    SAVE_KEYS(GameTotalCoins, GameTotalDiamonds, NoBurnBoosterStorage, TwoXBoosterStorage, InstaCookBoosterStorage,
              AutoServeBoosterStorage, InstaServeBoosterStorage, CandyBoosterStorage, MagicBoosterStorage,
              ChancesOutOfTime, ChancesOutOfCustomer, ChancesSpecialConstraint)
    SAVE_KEYS(SignatureDishCurrentTask, IsCurretlyRunningSignatureEvent, VaruDeliveryCard,
              IsCurretlyRunningEventVaruDelivery)
    SAVE_KEYS(LastPosValue, LastAchivedPos)  // the candy store's base capacity, and its storage level
    SAVE_KEYS(OfflinePrefix)                 // appended to a stock's key, for the amount spent offline

    // The installation, and the values that a new save starts with.
    SAVE_KEYS(IsFreshGameInstalled, IsOldGameData, MoveToDustbinMode, MusicVolume, SoundVolume, MultiLagSelect,
              NoAds_PurchasedKey, GameFailedCounterSpecailOffer)
    SAVE_KEY_NAMED(IsNewFormat, "IsNewFormatKey4")

    // Who the player is.
    SAVE_KEYS(Login_UserID, Login_UserName, Device_UserID, Country)

    // The keys of the counters that each sub-level has.
    static std::string LevelFailedString(int level, int subLevel);
    static std::string LevelAttemptString(int level, int subLevel);
    static std::string LevelSCFailedString(int level, int subLevel);  // failed in spite of an extra chance
};

}  // namespace vantorel
