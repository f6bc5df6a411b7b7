/*
 * Ties keys of a player's document to members of LBUserDetail and to the rules that keep them in
 * step with the save. The table holds no logic: code that walks userFields() has to apply each
 * row. Columns are positional, and those left out take the defaults in UserField, so the row of
 * "TeamID" is Both, Keep, Never and Ignore, and moves nothing between save and document. In the
 * row of "TrmScrore", Greater lets the save take a higher number from the document, and
 * EvenIfMissing later brings the save's number back, with a missing key as 0. A new row also needs
 * a new count in the static_assert.
 */
#include "records/players/user_fields.h"

namespace vantorel {
namespace {

using U = LBUserDetail;
using enum UserField::Use;
using enum UserField::Overlay;
using enum UserField::Adopt;
using enum UserField::Compare;

// Fills the save key's column in rows that go on to name an overlay, since the columns are
// positional. UserField::saveName() then returns `key`: "SpringScore" is saved as "SpringScore",
// while "ReachLevel" is saved as "LastHighestLevelUnlocked". A row that leaves the column out,
// such as that of "TeamID", gets its `key` from saveName() too, so the name alone doesn't tell
// whether the save has a value for the field. If a key of a row with Same is ever renamed, the old
// name has to be written here instead, or the values in existing saves are no longer found.
constexpr const char* Same = "";  // the save's key is that of the document

// The save keys of later modules are given by name, because this module can't include them.
// clang-format off
const UserField fields[] = {
    // key, field, use, save key, overlay, adopt, compare
    {"ID", &U::ID, OnlyWritten},
    {"DisplayName", &U::DisplayName, Both, "Login_UserName", Keep, Never, Name},
    {"EmailId", &U::EmailId},
    {"IsSelectFBPhoto", &U::IsSelectFBPhoto, Both, Same, SocialSignIn, Never, EvenIfMissing},
    {"Country", &U::Country, Both, Same, Keep, Never, IfNotBlank},
    {"ReachLevel", &U::ReachLevel, Both, "LastHighestLevelUnlocked", Always, Never, EvenIfMissing},
    {"ReachTruck", &U::ReachTruck, Both, "LastTruckUnlocked", Always, Never, EvenIfMissing},
    {"TeamID", &U::TeamID},
    {"AvtarPic", &U::AvtarPic, Both, "AvtarKey", Present, Never, IfPresent},
    {"AvtarFrame", &U::AvtarFrame, Both, "FrameKey", Present, Never, IfPresent},
    {"Help", &U::Help},
    {"Request", &U::Request},
    {"IsActive", &U::IsActive},
    {"TrmScrore", &U::TeamTournamentScore, Both, "TeamTournamentScore", Keep, Greater, EvenIfMissing},
    {"TrmScoreDate", &U::TeamTournamentScore_Date, Both, "TeamTournamentScore_Date", Keep, Never, IfDate},
    {"TeamTrmScore", &U::TeamTreasureScore, Both, Same, Keep, Greater, EvenIfMissing},
    {"TeamTrmScoreDate", &U::TeamTreasureScore_Date, Both, "TeamTreasureScore_Date", Keep, Never, IfDateQuietly},
    {"KeyLeagueScore", &U::KeyLeagueScore, Both, Same, Present, Never, EvenIfMissing},
    {"IsPurchasedCookPass", &U::IsPurchasedCookPass},
    {"SpringScore", &U::SpringScore, Both, Same, Present, Never, EvenIfMissing},
    {"LikeScore", &U::LikeScore, Both, Same, Present, Never, EvenIfMissing},
    {"WeeklyContestPrefsDataString", &U::WeeklyContestPrefsDataString, Both, "WeeklyContestDataKey", Keep, NotBlank, EvenIfMissing},
    {"FBUserID", &U::FBUserID, Both, "Facebook", Linked},
    {"FBDisplayName", &U::FBDisplayName},
    {"FBProfilePicUrl", &U::FBProfilePicUrl, Both, "ProfilePicURL", Linked},
    {"CarRaceScore", &U::CarRaceScore, Both, Same, Present, Greater, EvenIfMissing},
    {"LightningClashScore", &U::LightningClashScore, Both, Same, Present, Greater, EvenIfMissing},
    {"TeamQuestPrefsDatastring", &U::TeamQuestPrefsDatastring, Both, Same, Keep, Never, IfPresent},
    {"GoogleProfileUrl", &U::GoogleProfileUrl, Both, Same, PresentNotBlank, Never, IfPresent},
    {"Gender", &U::Gender, Both, Same, PresentGender, Never, IfPresent},
    {"BonusLevelScore", &U::BonusLevelScore, Both, Same, Keep, Greater, EvenIfMissing},
    {"IsAllLevelCompleted", &U::IsAllLevelCompleted, Both, "AllLevelCompleted", Keep, Never, Completed},
    {"SetCompleted", &U::SetCompleted, Both, Same, Keep, Greater, EvenIfMissing},
    {"CardFound", &U::CardFound, Both, Same, Keep, Greater, EvenIfMissing},
    {"MaxWinStreak", &U::MaxWinStreak},
    {"SinceLoginDate", &U::SinceLoginDate, Both, "LoggedInDate", Keep, Never, IfFirstDate},
    {"ViewedUsers", &U::ViewedUsers},
    {"ZodiacSigns", &U::ZodiacSigns, Both, Same, PresentPositive, Set, EvenIfMissing},
    {"Slogan", &U::Slogan, Both, "SloganKey", Keep, Never, EvenIfMissing},
    {"IsVIP", &U::IsVIP, Both, Same, Keep, Set, IfPresent},
    {"vipOfferPlayerDataKeyNew", &U::vipOfferPlayerDataKeyNew, Both, Same, Keep, NotBlank, IfNotBlank},
    {"VaruFortuneCapCounter", {}, Unused},
    {"VaruFortuneChestCounter", {}, Unused},
    {"lastHarvestEndDate", &U::lastHarvestEndDate, Both, Same, Present, NotBlank, IfPresent},
    {"BoosterDishHarvestPurchaseDate", &U::BoosterDishHarvestPurchaseDate, Both, Same, LaterDate, NotBlank, IfPresent},
    {"SpoonDishHarvestPurchaseDate", &U::SpoonDishHarvestPurchaseDate, Both, Same, LaterDate, NotBlank, IfPresent},
    {"HarvestCurrentProgress", &U::HarvestCurrentProgress, Both, Same, Present, Greater, EvenIfMissing},
    {"HarvestActiveCellID", &U::HarvestActiveCellID, Both, Same, Present, Greater, EvenIfMissing},
    {"BoosterHarvestActiveCellID", &U::BoosterHarvestActiveCellID, Both, Same, Present, Greater, EvenIfMissing},
    {"SpoonHarvestActiveCellID", &U::SpoonHarvestActiveCellID, Both, Same, Present, Greater, EvenIfMissing},
    {"VaruFortuneData", &U::VaruFortuneData, Both, Same, Present, NotBlank, IfPresent},
    {"StartDateForVaruFortuneEvent", &U::StartDateForVaruFortuneEvent, Both, Same, Keep, NotBlank, EvenIfMissing},
    {"IsCurretlyRunningVaruFortuneEvent", &U::IsCurretlyRunningVaruFortuneEvent, Both, Same, Keep, NotBlank, EvenIfMissing},
    {"FoodRushData", &U::FoodRushData, OnlyRead, Same, Keep, NotBlank, Ignore},
    {"cookingHarvestSaveData", &U::cookingHarvestSaveData, Both, Same, Present, NotBlank, IfPresent},
    {"BonusLevelDataKey", &U::BonusLevelDataKey, Both, Same, Keep, Set, EvenIfMissing},
    {"BonusLevelEndOnRound", &U::BonusLevelEndOnRound, Both, Same, Keep, Set, EvenIfMissing},
    {"LastUpdateTime", &U::LastUpdateTime},
    {"GlobalLifeTime", &U::GlobalLifetime, Both, "AskHeart_TimerGlobalChat", Keep, Never, IfDate},
    {"TeamLifeTime", &U::TeamLifeTime, Both, "AskHeart_Timer", Keep, Never, IfDate},
    {"PlaymateLifeTime", &U::PlaymateLifetime, Both, "AskHeart_TimerPrivateChat", Keep, Never, IfDate},
    {"AchievementDataKey", &U::AchievementDataKey, Both, Same, Keep, Never, Achievements},
    {"ProgressDictKey", &U::ProgressDictKey, Both, Same, Keep, Never, Achievements},
    {"ProgressDateDictKey", &U::ProgressDateDictKey, Both, Same, Keep, Never, Achievements},
    {"TotalTrucksUpgardedKey", &U::TotalTrucksUpgardedKey, Both, Same, Keep, Never, Achievements},
    {"seasonPasseslevelPlayCount", &U::seasonPasseslevelPlayCount, Both, Same, Keep, Greater, EvenIfMissing},
    {"CurrentChangableSeasonPassIndex", &U::CurrentChangableSeasonPassIndex, Both, Same, Keep, Greater, EvenIfMissing},
    {"seasonPassCollectedRewardsIDs", &U::seasonPassCollectedRewardsIDs, Both, "seasonPassCollectedRewardsIDsZQSP", Keep, NotBlank, IfPresent},
    {"seasonPassActiveID", &U::seasonPassActiveID, Both, "seasonPassActiveIDZQSP", Keep, NotBlank, IfPresent},
    {"seasonPassPurchaseIDs", &U::seasonPassPurchaseIDs, Both, "seasonPassPurchaseIDsZQSP", Keep, NotBlank, IfPresent},
    {"seasonPassStartTime", &U::SeasonPassStartTime, Both, "seasonPassStartTimeZQSP", Keep, NotBlank, IfPresent},
    {"seasonPassCompleteTime", &U::SeasonPassCompleteTime, Both, "seasonPassCompleteTimeZQSP", Keep, NotBlank, IfPresent},
    {"seasonPassCollectedKeyCount", &U::seasonPassCollectedKeyCount, Both, "seasonPassCollectedKeyCountZQSP", Keep, Greater, IfPresent},
    {"seasonPassCollectedRewardsIDsGemPass", &U::seasonPassCollectedRewardsIDsGemPass, Both, "seasonPassCollectedRewardsIDsGMSP", Keep, NotBlank, IfPresent},
    {"seasonPassActiveIDGemPass", &U::seasonPassActiveIDGemPass, Both, "seasonPassActiveIDGMSP", Keep, NotBlank, IfPresent},
    {"seasonPassPurchaseIDsGemPass", &U::seasonPassPurchaseIDsGemPass, Both, "seasonPassPurchaseIDsGMSP", Keep, NotBlank, IfPresent},
    {"seasonPassStartTimeGemPass", &U::SeasonPassStartTimeGemPass, Both, "seasonPassStartTimeGMSP", Keep, NotBlank, IfPresent},
    {"seasonPassCompleteTimeGemPass", &U::SeasonPassCompleteTimeGemPass, Both, "seasonPassCompleteTimeGMSP", Keep, NotBlank, IfPresent},
    {"seasonPassCollectedKeyCountGemPass", &U::seasonPassCollectedKeyCountGemPass, Both, "seasonPassCollectedKeyCountGMSP", Keep, Greater, IfPresent},
    {"seasonPassCollectedRewardsIDsDuskmoorPass", &U::seasonPassCollectedRewardsIDsDuskmoorPass, Both, "seasonPassCollectedRewardsIDsNSPSP", Keep, NotBlank, IfPresent},
    {"seasonPassActiveIDDuskmoorPass", &U::seasonPassActiveIDDuskmoorPass, Both, "seasonPassActiveIDNSPSP", Keep, NotBlank, IfPresent},
    {"seasonPassPurchaseIDsDuskmoorPass", &U::seasonPassPurchaseIDsDuskmoorPass, Both, "seasonPassPurchaseIDsNSPSP", Keep, NotBlank, IfPresent},
    {"seasonPassStartTimeDuskmoorPass", &U::SeasonPassStartTimeDuskmoorPass, Both, "seasonPassStartTimeNSPSP", Keep, NotBlank, IfPresent},
    {"seasonPassCompleteTimeDuskmoorPass", &U::SeasonPassCompleteTimeDuskmoorPass, Both, "seasonPassCompleteTimeNSPSP", Keep, NotBlank, IfPresent},
    {"seasonPassCollectedKeyCountDuskmoorPass", &U::seasonPassCollectedKeyCountDuskmoorPass, Both, "seasonPassCollectedKeyCountNSPSP", Keep, Greater, IfPresent},
    {"totalSaleOfferCollectedRewardCount", &U::totalSaleOfferCollectedRewardCount, Both, Same, Keep, Greater, EvenIfMissing},
    {"totalSpoonTreasureCollectedRewardCount", &U::totalSpoonTreasureCollectedRewardCount, Both, Same, Keep, Greater, EvenIfMissing},
    {"totalBoosterTreasureCollectedRewardCount", &U::totalBoosterTreasureCollectedRewardCount, Both, Same, Keep, Greater, EvenIfMissing},
    {"VaruEndlessTreasureEventTimerKey", &U::VaruEndlessTreasureEventTimerKey, Both, Same, Keep, NotBlank, IfPresent},
    {"VaruEndlessTreasureEventStatus", &U::VaruEndlessTreasureEventStatus, Both, Same, Keep, NotBlank, IfPresent},
    {"IsUserRemovedBytheLeader", &U::IsUserRemovedBytheLeader},
    {"DailyLeaderBoardDate", &U::DailyLeaderBoardDate, Both, Same, Present, Never, IfDate},
    {"DailyLeaderBoardScore", &U::DailyLeaderBoardScore, Both, Same, Present, Never, EvenIfMissing},
    {"WeeklyLeaderBoardDate", &U::WeeklyLeaderBoardDate, Both, Same, Present, Never, IfDate},
    {"WeeklyLeaderBoardScore", &U::WeeklyLeaderBoardScore, Both, Same, Present, Never, EvenIfMissing},
};
// clang-format on
static_assert(std::size(fields) == 95);

}  // namespace

// The span is a view of the static table, so nothing is copied and it stays valid while the
// program runs. The rows are in the document's order and not sorted by key, so finding one key
// takes a walk through them, not a binary search. Check `use` before touching `field`: the rows
// with Unused, such as "VaruFortuneCapCounter", have an empty one and are listed only for their
// keys. The table is const but not constexpr, so a static initializer in another source file can't
// count on it being filled yet.
std::span<const UserField> userFields() { return fields; }

}  // namespace vantorel
