/*
 * Copies balances and reward marks from the save into one map under their save keys, so that the
 * defaulted == can compare two moments. take() overwrites entries and never erases one, so a
 * reused snapshot carries older values along.
 */
#include "accounts/cloud_save/balance_snapshot.h"

#include "accounts/cloud_save_keys.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "rewards/arrival_gifts/welcome_back_keys.h"

namespace vantorel {

void BalanceSnapshot::take() {
    using Keys = CloudSaveKeys;
    // Read without asking HasKey, so each of these has an entry after the first call, whatever is
    // stored.
    for (const char* key : {DBKeys::GameTotalCoins,           DBKeys::GameTotalDiamonds,
                            DBKeys::NoBurnBoosterStorage,     DBKeys::TwoXBoosterStorage,
                            DBKeys::InstaCookBoosterStorage,  DBKeys::AutoServeBoosterStorage,
                            DBKeys::InstaServeBoosterStorage, DBKeys::CandyBoosterStorage,
                            Keys::CandyBoosterStorageLimit,   DBKeys::MagicBoosterStorage,
                            DBKeys::ChancesOutOfTime,         DBKeys::ChancesOutOfCustomer,
                            DBKeys::ChancesSpecialConstraint, DBKeys::NoAds_PurchasedKey,
                            Keys::FirstTimeFreeSpin,          Keys::MaxContiniousDayPlayed,
                            Keys::DailyRewardIndexKey,        Keys::DailyRewardClaimedKey,
                            Keys::DailyRewardStreak,          WelcomeBackKeys::lastWelcomeBackRewardDay})
        values_[key] = SPrefs::GetInt(key);
    // A key that is first stored between two snapshots gives the second an extra entry, so they
    // compare unequal.
    for (const char* key : {Keys::DailyFirst6DaySaved, Keys::TodaysRewardID, Keys::DailyBoosterRewardGenerated})
        if (SPrefs::HasKey(key)) values_[key] = SPrefs::GetInt(key);
    // cloudFields() lists these keys as Text, so they need the text getter.
    for (const char* key : {Keys::SpinnerTimer, Keys::DailyRewardClaimedDay, Keys::DailyRewardCurrentDateKey,
                            Keys::DailyRewardNextDateKey, WelcomeBackKeys::lastWelcomeBackRewardDate,
                            WelcomeBackKeys::lastWelcomeBackRewardDate_StartTime, Keys::DayStringBoosterReward})
        if (SPrefs::HasKey(key)) values_[key] = SPrefs::GetString(key);
}

}  // namespace vantorel
