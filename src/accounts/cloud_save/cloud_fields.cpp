/*
 * Keeps the table of the "GlobalData" fields and reads the value of one of them from a local save.
 * A row ties the name in the cloud to a merge rule, a type, a presence and a local key, and
 * whatever it leaves out takes the defaults: Number, Always, and the name as the key. valueIn()
 * then needs nothing but the row and the save.
 */
#include "accounts/cloud_save/cloud_fields.h"

#include "accounts/cloud_save_keys.h"
#include "ads_analytics/ad_keys.h"
#include "core/store/db_keys.h"
#include "progression/progress_keys.h"
#include "rewards/arrival_gifts/welcome_back_keys.h"

namespace vantorel {

// Null and zero differ here: when nothing is stored, SpinnerTimer gives null because it is
// WhenStored, while GameTotalCoins gives 0 because it is Always.
Data CloudField::valueIn(const LocalSave& save) const {
    // A KeyList goes this way too, and its text is passed on unparsed.
    if (isText()) {
        const auto text = save.text(key);
        return text || presence == Always ? Data(text.value_or("")) : Data();
    }
    // Truck and level numbers are read like plain ones, without a check of their range.
    const auto number = save.number(key);
    return number || presence == Always ? Data(number.value_or(0)) : Data();
}

std::span<const CloudField> cloudFields() {
    using enum CloudField::Rule;
    using enum CloudField::Type;
    using enum CloudField::Presence;
    // Rows with the same daily rule belong together. For FreeSpin, mergeDailyMarks() returns all
    // marks of one side, so a row moved to another rule could end up with a value from the other
    // device. A row with a fifth value has a local key that differs from its cloud name. Changing
    // a row to Progress also takes it out of CloudHistory.
    static constexpr CloudField Fields[] = {
        {DBKeys::LifeStorage, Greater},
        {DBKeys::LastTruckUnlocked, Progress, TruckNumber},
        {DBKeys::TotalKeysToCollect, Progress, LevelNumber},
        {DBKeys::BoxKeyCounter, Progress, LevelNumber},
        {DBKeys::LastPlayedLevel, Greater, LevelNumber},
        {DBKeys::LastHighestLevelPlayed, Progress, LevelNumber},
        {DBKeys::LastHighestLevelUnlocked, Progress, LevelNumber},
        {DBKeys::LastHighestLevelCompleted, Progress, LevelNumber},
        {DBKeys::NoBurnBoosterStorage, Balance},
        {DBKeys::TwoXBoosterStorage, Balance},
        {DBKeys::InstaCookBoosterStorage, Balance},
        {DBKeys::InstaServeBoosterStorage, Balance},
        {DBKeys::CandyBoosterStorage, Balance},
        {DBKeys::MagicBoosterStorage, Balance},
        {DBKeys::AutoServeBoosterStorage, Balance},
        {"CandyStorageLastPosValue", Progress, Number, Always, DBKeys::LastPosValue},
        {"CandyStorageLastAchivedPos", Progress, Number, Always, DBKeys::LastAchivedPos},
        {"CandyLastUpgradeCost", Progress, Number, Always, CloudSaveKeys::LastUpgradeCost},
        {DBKeys::GameTotalCoins, Balance},
        {DBKeys::GameTotalDiamonds, Balance},
        {DBKeys::ChancesOutOfTime, Balance},
        {DBKeys::ChancesOutOfCustomer, Balance},
        {DBKeys::ChancesSpecialConstraint, Balance},
        {AdKeys::TimeGapForIntersitalAd, Greater},
        {CloudSaveKeys::PurchaseCounter, Progress},
        {CloudSaveKeys::Achievement, Greater},
        {ProgressKeys::GameLevelFailCount, Greater},
        {ProgressKeys::KeysOfLevels, Progress, KeyList},
        {DBKeys::NoAds_PurchasedKey, Progress},
        {CloudSaveKeys::FirstTimeFreeSpin, FreeSpin},
        {CloudSaveKeys::SpinnerTimer, FreeSpin, Text, WhenStored},
        {CloudSaveKeys::SpinnerTimerLastClaimDate, FreeSpin, Number, WhenStored},
        {CloudSaveKeys::MaxContiniousDayPlayed, Greater},
        {CloudSaveKeys::DailyRewardIndexKey, DailyReward},
        {CloudSaveKeys::DailyRewardClaimedKey, DailyReward},
        {CloudSaveKeys::DailyRewardStreak, DailyReward},
        {CloudSaveKeys::DailyRewardClaimedDay, DailyReward, Text, WhenStored},
        {CloudSaveKeys::DailyRewardCurrentDateKey, DailyReward, Text, WhenStored},
        {CloudSaveKeys::DailyRewardNextDateKey, DailyReward, Text, WhenStored},
        {CloudSaveKeys::DailyFirst6DaySaved, DailyReward, Number, WhenStored},
        {WelcomeBackKeys::lastWelcomeBackRewardDay, Greater, Number, WhenStored},
        {WelcomeBackKeys::lastWelcomeBackRewardDate, WelcomeBackGift, Text, WhenStored},
        {WelcomeBackKeys::lastWelcomeBackRewardDate_StartTime, WelcomeBackGift, Text, WhenStored},
        {CloudSaveKeys::TodaysRewardID, GiftOfTheDay, Number, WhenStored},
        {CloudSaveKeys::DailyBoosterRewardGenerated, GiftOfTheDay, Number, WhenStored},
        {CloudSaveKeys::DayStringBoosterReward, GiftOfTheDay, Text, WhenStored},
    };
    // The array is static, so the span outlives the call.
    return Fields;
}

}  // namespace vantorel
