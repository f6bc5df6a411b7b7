// The names under which values are stored. Saves and other players' games hold them: their spelling stays as it is.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Timers; a member's name is its key.
ENUM(TimerKeys, UnlimitedPlayTimeTimer = 0, LifeTimer = 1, DailyTaskHoursCounter = 2, SaleOffer = 3, NoburnTimer = 4,
     InstaCookTimer = 5, TwoXCoinTimer = 6, AutoServeTimer = 7)

/// Boosters chosen before a level; a member's name is the key of its stock.
ENUM(SelectBoosterKey, NoBurnBoosterStorage = 0, TwoXBoosterStorage = 1, InstaCookBoosterStorage = 2,
     AutoServeBoosterStorage = 3)

/// state<EventKeys>(): keys that become the event's name in the calendar when the event starts.
struct EventKeys {
    std::string TeamTournamentEvent = "TeamTournamentEvent";
    std::string TeamTreasureEvent = "TeamTreasureEvent";
    std::string KeyLeagueEvent = "KeyLeagueEvent";
    std::string CarRaceEvent = "CarRaceEvent";
    std::string SpringSeasonEvent = "SpringSeasonEvent";
    std::string LikeTizzoEvent = "LikeTizzoEvent";
    std::string LightningClashEvent = "LightningClashEvent";
    std::string FrozenQuestEvent = "FrozenQuestEvent";
};

#define KEY_NAMED(Name, text) static constexpr const char* Name = text;
#define KEY(Name) KEY_NAMED(Name, #Name)
#define KEYS(...) ENGINE_EACH(KEY, __VA_ARGS__)

class DBKeys {
public:
    // ---- parts of keys, joined to another key or a number
    KEYS(OfflinePrefix, TruckUnlockMissMatchedSuffix, LocalKey_, ServerKey_, ForceFullyTruck_)

    // ---- progress and lives
    KEYS(LifeStorage, LastTruckUnlocked, InboxLivesKey, LastPlayedLevel, TotalPlayedLevel, TotalKeysToCollect,
         BoxKeyCounter, LastHighestLevelCompleted, LastHighestLevelPlayed, LastHighestLevelUnlocked,
         IsTruck1LevelsCompleted, GameLevelFailCount, KeysOfLevels, AllTruckCompleted, AllLevelCompleted,
         FirstTimeUnlockedLevel, AutoIncrementLevel, BundleLevelDataKey, MaxLevelInBuild, StreakCount, MaxStreakCount,
         UnlimitedPlayTime, HeartTimer, Daily60minlife, OfflineCurrentTruckKey, OfflineAllTrucksKey)
    KEYS(FirstCheck)  // 1 when a level has begun, 2 when it is won

    // ---- coins, diamonds and boosters
    KEYS(GameTotalCoins, GameTotalDiamonds, NoBurnBoosterStorage, TwoXBoosterStorage, InstaCookBoosterStorage,
         AutoServeBoosterStorage, InstaServeBoosterStorage, CandyBoosterStorage, CandyBoosterStorageLimit,
         MagicBoosterStorage, ChancesOutOfTime, ChancesOutOfCustomer, ChancesSpecialConstraint, UnlockedMagicBooster,
         UnlockedCandy, UnlockedNoBurn, UnlockedInstaCook, UnlockedInstaServe, UnlockedTwoX, TotalCoinSpentOnUpgrade,
         TotalGemsSpentOnUpgrade)
    KEYS(CandyStorageLastPosValue, CandyStorageLastAchivedPos, CandyLastUpgradeCost, CandyHoursCounter, CandyMytime,
         MTimeCandy, STimeCandy, CandyStartHour, CandyTotalLastSeconds, CandyClaimReady, NewDayCandyStore)

    // ---- settings and the installation
    KEYS(MoveToDustbinMode, IsFreshGameInstalled, IsOldGameData, MusicVolume, SoundVolume, Notification, Hint,
         MultiLagSelect, FirstMulti, isLocalNotificationSet, NotificationAllowedLevel, MyUserGroupId)
    KEY_NAMED(IsNewFormat, "IsNewFormatKey4")

    // ---- daily tasks and rewards
    KEYS(DailyTaskKeyAnyBooster, DailyTaskKeyCoin, DailyTaskKeyDish, DailyTaskKeyDiamond, DailyTaskKeyLike,
         DailyTaskKeyCandyBooster, DailyTaskKeyTwoXCoin, DailyTaskKeyComboCoins, DailyTaskKeyTips,
         DailyTaskWinThreeStarLevel, DailyTaskKeyKeysCollect, DailyTaskKeyKitchenUpgrade, DailyTaskKeyCustomerServe,
         DailyTaskKeyWatchAD1, DailyTaskHoursCounter, Achievement)
    KEY_NAMED(TotalDailyTask, "TotalDailyTaskCompleted")
    KEY_NAMED(DailyTaskExtrashift, "DailyTaskExtraShift")
    KEYS(DailyRewardIndexKey, DailyRewardClaimedKey, DailyRewardStreak, DailyRewardClaimedDay,
         DailyRewardCurrentDateKey, DailyRewardNextDateKey, DailyFirst6DaySaved, lastWelcomeBackRewardDay,
         lastWelcomeBackRewardDate, lastWelcomeBackRewardDate_StartTime, TodaysRewardID, DailyBoosterRewardGenerated,
         DayStringBoosterReward, MaxContiniousDayPlayed)
    KEYS(NewDayForTimer, TimeOfToday, LastMTimer, LastSTimer)
    KEYS(SpinnerCount, SpinnerLastTime, LastDate, LastHrsSpinner, LastMinSpinner, LastSecSpinner, SpinTimer,
         SpinnerPurchasedCount, FirstTimeFreeSpin, SpinnerTimer, SpinnerTimerLastClaimDate)

    // ---- leaderboards of won levels
    KEYS(DailyLeaderBoardScore, DailyLeaderBoardDate, WeeklyLeaderBoardScore, WeeklyLeaderBoardDate)

    // ---- events
    KEYS(IsCurretlyRunningSignatureEvent, StartDateForSignatureEvent, SignatureDishCurrentTask,
         IsCurretlyRunningEventVaruDelivery, VaruDeliveryCard, IsCurretlyRunningEventDice, StartDateForDiceEvent,
         DiceSpoonCount, IsCurretlyRunningEventFlower, StartDateForFlowerEvent, TotalFlowersInDB,
         IsCurretlyRunningGrossaryEvent, StartDateForGrossaryEvent, IsCurretlyRunningPickPlateEvent,
         IsCurretlyRunningBuildupEvent, BoosterRushEvent)
    KEYS(IsCurretlyRunningTeamTournamentEvent, TeamTournamentScore, TeamTournamentDataKey, TeamTournamentScore_Date,
         IsCurretlyRunningTeamTreasureEvent, TeamTreasureDataKey, TeamTreasureScore_Date, TeamQuestEvent)
    KEY_NAMED(TeamTreasureScore, "TeamTrmScore")
    KEYS(IsCurretlyRunningKeyLeagueEvent, KeyLeagueScore, KeyLeagueDataKey, BonusLevelEvent, BonusLevelScore,
         BonusLevelDataKey, BonusLevelEndOnRound, IsCurretlyRunningCarRaceEvent, CarRaceDataKey, CarRaceScore,
         IsCurretlyRunningSpringSeasonEvent, SpringScore, SpringDataKey, IsCurretlyRunningLikeTizzoEvent, LikeScore,
         LikeDataKey, IsCurretlyRunningLightningClashEvent, LightningClashDataKey, LightningClashScore,
         WeeklyContestDataKey)
    KEYS(IsCurrentlyRunningWeeklyHunt, WeaklyHuntCurrentProgress, ActiveHuntID, DayTimerKeyForHunt,
         WeeklyFirstTimeOpenKey)
    KEY_NAMED(WeaklyHuntGiftCollectedInfosKey, "HuntKeyGiftCollectedInfos")
    KEYS(ActiveHarvesType, ActiveDishSubHarvestType, HarvestCurrentProgress, HarvestActiveCellID,
         BoosterHarvestActiveCellID, SpoonHarvestActiveCellID, lastHarvestEndDate, BoosterDishHarvestPurchaseDate,
         SpoonDishHarvestPurchaseDate, DishHarvestFirstTimePlay, DishHarvestActiveStatus, CookingHarvestActiveStatus,
         DishHarvestEvent, cookingHarvestSaveData, HarvestUnlockPanelShowen)
    KEYS(FoodRushData, TotalCustomerServed, TotalFoodRushChestCollect, FoodRushAutoOpenOnce)
    KEYS(IsCurretlyRunningVaruFortuneEvent, VaruFortuneEvent, StartDateForVaruFortuneEvent, VaruFortuneCapCounter,
         VaruFortuneChestBoosterCounter, VaruFortuneChestSpoonCounter, VaruFortuneSpoonBuy, VaruFortuneBoosterBuy,
         VaruFortuneData)
    KEY_NAMED(VaruFortuneChestCounter, "VaruFortuneCurrentChestCounter")
    KEYS(totalSpoonTreasureCollectedRewardCount, totalBoosterTreasureCollectedRewardCount, EndlessTreasureEndDate,
         IsCurretlyRunningEndlessTreasureEvent, CardFound, SetCompleted, CardCollectionData, CurrentMinigameNumber,
         MinigameSavePlayerpref)

    // ---- season passes; their ids are appended to the keys
    KEYS(SeasonPassDataKey, seasonPassActiveID, seasonPassCollectedRewardsIDs, seasonPassPurchaseIDs,
         seasonPassCollectedKeyCount, seasonPasseslevelPlayCount, seasonPassStartTime, seasonPassCompleteTime,
         seasonPassDataModified, CurrentChangableSeasonPassIndex, CookPassDataKey, CookPassEvent, CookPassScore)
    KEY_NAMED(CookPass, "ZQSP")
    KEY_NAMED(GemPass, "GMSP")
    KEY_NAMED(DuskmoorPass, "NSPSP")

    // ---- shop, offers and advertisements
    KEYS(TimeGapForIntersitalAd, FullScreenAdsCounter, PurchaseCounter, AdsDisplayTimer, GameFailedCounterSpecailOffer,
         totalSaleOfferCollectedRewardCount, vipOfferPlayerDataKey, vipOfferPlayerDataKeyNew, IsVIP, AdWordEvent,
         FirstLevelStartEvent, LastOpenStarterPack, LastBoughtStarterPack, LastBoughtStarterPack_Priority,
         NoAds_PurchasedKey, AdToggle, TotalAdImpression, TotalRewardWatchedCounter)
    KEY_NAMED(SaleOfferTimer, "SaleOffer")

    // ---- the player's account and profile
    KEYS(Login_UserID, Device_UserID, IsWriteDeviceIDData, Login_UserName, IsProfileSavedOnce, FBDisplayName,
         GoogleProfileUrl, LoggedInDate, ZodiacSigns, SloganKey, IsCollectFBReward, IsCollectGoogleReward, AvtarKey,
         FrameKey, TeamIconKey, IsSelectFBPhoto, Gender, IsGlobalChatWarningShowen, Country, TwoLetterISORegionName,
         IsTier1Country, IsInviteOnce, EmailEntrysForDBDocument, UserUniqueIDForDataSave)
    KEY_NAMED(FBProfilePicURL, "ProfilePicURL")

    // ---- of each level
    static std::string LevelFailedString(int level, int subLevel);
    static std::string LevelAttemptString(int level, int subLevel);
    static std::string LevelSCFailedString(int level, int subLevel);  // in spite of an extra chance

    // ---- figures of the features
    static constexpr int TeamTournamentEvent_RequiredMembers = 5;
    static constexpr int TeamTreasureRequiredScore = 10;
    static constexpr int CarRaceEvent_GoalInterval = 15;
    static constexpr int TeamQuestEvent_RequiredMembers = 10;
    static constexpr int MaxPlayersInTeam = 50;
    static constexpr int MinStreakCount = 5;
    static constexpr int ShowInterstatialAdAfterLevel = 2;
    static constexpr int ShowInterstatialAdAfterTime = 300;  // seconds, as are the next three
    static constexpr int LoadInterstatialAdAtTime = 240;
    static constexpr int LoadInterstatialAdAtTimeFor5Min = 540;
    static constexpr int ShowInterstatialAdAtTimeFor5Min = 600;
    static constexpr int levelToAutoNext = 6;
    static constexpr int TrucksAvailableInLocal = 5;  // the content of the others is downloaded
    static constexpr bool WantForceFullyUpdate = true;
    static constexpr const char* ForceFullyTruckUpdateVersion = "1.7.1";
    static constexpr const char* DefaultCountry = "India";
    static constexpr const char* MultipleSessonPopupPath = "MultipleSessonPopup/MultipleSessonPopupController";
    /// Levels that start without the level screen, and the boosters that come with them.
    static const std::map<int, std::vector<SelectBoosterKey>>& levelsToSkipLevelScreen();

    /// The first levels follow one another by themselves. (The name says the opposite: true while they do.)
    static bool IsAutoNextLevelComplete();

    // ---- one version of the app downloads the trucks' content anew
    static bool IsNewTruck_Bundle_Download_OnCurrentVersion(int truck);  // or need not
    static void SetNewTruck_Bundle_Download_OnCurrentVersion(int truck);

    // ---- levels won today and this week. The dates are ticks; asked for the first time they become now.
    static int64_t CurrentDailyDate();
    static int CurrentDailyLeaderBoardScore();
    static void IncreaseDailyLeaderBoardScore();
    static int64_t CurrentWeeklyDate();
    static int CurrentWeeklyLeaderBoardScore();
    static void IncreaseWeeklyLeaderBoardScore();
};

#undef KEYS
#undef KEY
#undef KEY_NAMED

}  // namespace vantorel
