// A player as the others see them: profile, team and scores. It is also the content of the player's user document.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// user_fields.cpp lists the document's key of each field, and the save key that goes with it. Dates are in ticks,
/// unless a comment says otherwise.
struct LBUserDetail {
    std::string ID, DisplayName, EmailId;
    bool IsSelectFBPhoto = false;  // shows the social network's photo and not Google's
    std::string Country = "India";
    int ReachLevel = 0, ReachTruck = 0;  // the highest that are unlocked
    std::string TeamID;                  // empty without a team
    int AvtarPic = 0;                    // 0 shows the player's photo
    int AvtarFrame = 0;
    int Help = 0, Request = 0;  // lives given and received
    bool IsActive = true;
    int TeamTournamentScore = 0;
    int64_t TeamTournamentScore_Date = 0;
    int TeamTreasureScore = 0;
    int64_t TeamTreasureScore_Date = 0;
    int KeyLeagueScore = 0;
    bool IsPurchasedCookPass = false;  // has the golden name and frame
    int SpringScore = 0, LikeScore = 0;
    std::string WeeklyContestPrefsDataString;
    std::string FBUserID, FBDisplayName, FBProfilePicUrl;
    int CarRaceScore = 0, LightningClashScore = 0;
    std::string TeamQuestPrefsDatastring, GoogleProfileUrl;
    std::string Gender;  // "Male", "Female" or empty
    int BonusLevelScore = 0;
    bool IsAllLevelCompleted = false;
    int SetCompleted = 0, CardFound = 0;  // of the card collection
    int MaxWinStreak = 0;
    int64_t SinceLoginDate = 0;  // the first sign-in
    std::string ViewedUsers;     // the ids of those who opened this profile, joined by ","
    int ZodiacSigns = 0;         // 0 for none
    std::string Slogan;
    bool IsVIP = false;
    std::string vipOfferPlayerDataKeyNew;
    std::string lastHarvestEndDate, BoosterDishHarvestPurchaseDate, SpoonDishHarvestPurchaseDate;
    int HarvestCurrentProgress = 0, HarvestActiveCellID = 0, BoosterHarvestActiveCellID = 0;
    int SpoonHarvestActiveCellID = 0;
    std::string VaruFortuneData, StartDateForVaruFortuneEvent, IsCurretlyRunningVaruFortuneEvent;
    std::string FoodRushData, cookingHarvestSaveData, BonusLevelDataKey;
    int BonusLevelEndOnRound = 0;
    int64_t LastUpdateTime = 0;                                          // in Unix seconds
    int64_t GlobalLifetime = 0, TeamLifeTime = 0, PlaymateLifetime = 0;  // the last request for lives in each chat
    std::string AchievementDataKey, ProgressDictKey, ProgressDateDictKey, TotalTrucksUpgardedKey;
    int seasonPasseslevelPlayCount = 0, CurrentChangableSeasonPassIndex = 0;
    std::string seasonPassCollectedRewardsIDs, seasonPassActiveID, seasonPassPurchaseIDs;
    std::string SeasonPassStartTime, SeasonPassCompleteTime;
    int seasonPassCollectedKeyCount = 0;
    std::string seasonPassCollectedRewardsIDsGemPass, seasonPassActiveIDGemPass, seasonPassPurchaseIDsGemPass;
    std::string SeasonPassStartTimeGemPass, SeasonPassCompleteTimeGemPass;
    int seasonPassCollectedKeyCountGemPass = 0;
    std::string seasonPassCollectedRewardsIDsDuskmoorPass, seasonPassActiveIDDuskmoorPass;
    std::string seasonPassPurchaseIDsDuskmoorPass, SeasonPassStartTimeDuskmoorPass, SeasonPassCompleteTimeDuskmoorPass;
    int seasonPassCollectedKeyCountDuskmoorPass = 0;
    int totalSaleOfferCollectedRewardCount = 0, totalSpoonTreasureCollectedRewardCount = 0;
    int totalBoosterTreasureCollectedRewardCount = 0;
    std::string VaruEndlessTreasureEventTimerKey, VaruEndlessTreasureEventStatus;
    std::string IsUserRemovedBytheLeader;  // "id:name" of the team whose leader removed the player
    int64_t DailyLeaderBoardDate = 0;
    int DailyLeaderBoardScore = 0;  // levels completed on that day
    int64_t WeeklyLeaderBoardDate = 0;
    int WeeklyLeaderBoardScore = 0;

    LBUserDetail() = default;
    /// Reads a document. A value of the wrong type counts as 0, false or its text.
    LBUserDetail(const Data& fields, const std::string& id);

    /// Returns all fields of the document.
    Data::Map ToDictionary() const;
    std::string ToString() const;  // for the log
};

/// Everything that shows or changes a player shares one record. It is null for a player who isn't loaded.
using Player = std::shared_ptr<LBUserDetail>;

}  // namespace vantorel
