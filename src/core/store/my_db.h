// What the player owns, and the first values of a new player.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

/// The operations need no instance. The component stands in the first scene and holds its settings.
class MyDB : public Component {
    COMPONENT(MyDB, IsResetDatabase, IsGlobalTestMode, onlyTimers)
public:
    static inline Ref<MyDB> instance;

    bool IsResetDatabase = false;        // for developers: the next start wipes the save and quits
    bool IsGlobalTestMode = false;       // for developers: no tutorials
    std::vector<RewardType> onlyTimers;  // kinds whose amount is told in minutes
    static constexpr int MaxMinutesAllowedInReward = 100;

    /// Increased, by how much, key: before each int that SETDATA writes, so that the old value can still be read.
    static Signal<bool, int, const std::string&>& OnGameBalanceChanceEvent();
    static Signal<const std::string&>& TimerExtended();  // its key
    /// The save holds a new player's values: who remembers any reads them anew, and downloaded content goes.
    static Signal<>& WasReset();

    // ---- single values. The type of the value says as what it is stored.
    static void SETDATA(std::string_view key, int value);
    static void SETDATA(std::string_view key, float value);
    static void SETDATA(std::string_view key, std::string_view value);
    static void SETDATA(std::string_view key, const char* value) { SETDATA(key, std::string_view(value)); }
    static int GetIntData(std::string_view key);
    static float GetFloatData(std::string_view key);
    static std::string GetStringData(std::string_view key);

    // ---- balances. Kinds that a feature keeps itself are neither stored nor answered here.
    /// Adds, or spends when negative. Timed kinds run that many minutes longer, up to 100 from now.
    static void SaveRewardData(RewardType, int amount);
    static int GetRewardData(RewardType);

    // ---- totals for the reports on the economy
    static int GetEarnedRewardAmount(RewardType);
    static int GetSpendRewardAmount(RewardType);
    static int GetBalanceRewardAmount(RewardType);
    static int GetSP_EarnedRewardAmount(RewardType);  // since DeleteSP_Entries
    static int GetSP_SpendRewardAmount(RewardType);
    static void DeleteSP_Entries();

    // ---- stored timers: the names of TimerKeys
    /// `tell` raises TimerExtended.
    static void AddInTimer(std::string_view key, int minutes, bool tell = true);
    static bool IsTimerNull(std::string_view key);  // none is stored
    static bool IsTimerExpired(std::string_view key);
    static std::optional<Date> GetTimerEnd(std::string_view key);
    static bool HasStartTime(std::string_view key);
    static Date GetStartTime(std::string_view key);  // now when there is none
    static void SetStartTime(std::string_view key);  // now
    static std::string GetInfLifeTime();             // " 30 min" of unlimited hearts, or nothing
    static Date Now();

    // ---- a new player
    /// Writes the first values unless the save has them. It wipes what it finds, so it comes before all other writes.
    static void InstallWhenFresh();
    static void ResetDatabase(bool IsDeleteData);  // or a purchase of no ads stays
    static void DeleteData() { ResetDatabase(true); }

    void onWake() override;
};

class OfflineDeductionForDB {
public:
    /// Notes what was spent while the server could not see it.
    static void DeductOffline(std::string_view key, int amount);
};

}  // namespace vantorel
