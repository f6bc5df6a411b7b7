// What the player owns: balances and timed rewards. Also the values that a new save starts with. Other values are read
// and written through SPrefs.
#pragma once
#include <optional>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

/// The functions are static. The component lives in the first scene and holds their settings.
class MyDB : public Component {
    COMPONENT(MyDB, IsResetDatabase, IsGlobalTestMode, onlyTimers)
public:
    static inline Ref<MyDB> instance;

    bool IsResetDatabase = false;        // for developers: the next start wipes the save and quits
    bool IsGlobalTestMode = false;       // for developers: no tutorials
    std::vector<RewardType> onlyTimers;  // reward types whose amount is in minutes
    static constexpr int MaxMinutesAllowedInReward = 100;

    /// Raised before SETDATA writes, with whether the balance increases, by how much, and its key.
    static Signal<bool, int, const std::string&>& OnGameBalanceChanceEvent();
    static Signal<const std::string&>& timerExtended();  // passes the timer's key
    /// Raised after a balance, a timed reward or the number of lives has changed, with the amount (negative when spent)
    /// and the code that changed it.
    static Signal<RewardType, int, const std::source_location&>& rewardChanged();
    /// Raised after the save was reset. Listeners reload what they cache, and delete downloaded content.
    static Signal<>& wasReset();

    // ---- balances. SaveRewardData and GetRewardData ignore the reward types that a feature stores itself.
    /// Adds the amount, or spends it when negative. A timed reward runs for at most 100 minutes. The rest follows then.
    static void SaveRewardData(RewardType, int amount, const std::source_location& = std::source_location::current());
    static int GetRewardData(RewardType);
    /// Sets a balance, or the number of lives, without counting it as earned or spent.
    static void SETDATA(std::string_view key, int balance);
    /// False for a type that SaveRewardData ignores or stores only during an event, and for an unknown one.
    static bool isAlwaysStocked(RewardType);

    // ---- totals for the reports on the economy
    static int GetEarnedRewardAmount(RewardType);
    static int GetSpendRewardAmount(RewardType);
    static int GetBalanceRewardAmount(RewardType);
    static int GetSP_EarnedRewardAmount(RewardType);  // since DeleteSP_Entries
    static int GetSP_SpendRewardAmount(RewardType);
    static void DeleteSP_Entries();

    // ---- stored timers. A key is the name of a TimerKeys member.
    /// Raises timerExtended if `notify` is true.
    static void AddInTimer(std::string_view key, int minutes, bool notify = true);
    static void goOnWithRest();                     // starts timed rewards again that had more than 100 minutes
    static bool IsTimerNull(std::string_view key);  // none is stored
    static bool IsTimerExpired(std::string_view key);
    static std::optional<Date> getTimerEnd(std::string_view key);
    static Span timeLeft(std::string_view key);  // 0 when it has expired
    static std::string timerOf(RewardType);      // the key of a timed reward's timer, or an empty string
    static bool HasStartTime(std::string_view key);
    static Date GetStartTime(std::string_view key);  // returns the current time when none is stored
    static void SetStartTime(std::string_view key);  // stores the current time
    static std::string GetInfLifeTime();             // " 30 min" while lives are unlimited, else empty
    static Date Now();

    // ---- a new player
    /// Resets the save unless it was set up before. This deletes all values, so call it before any other write. Only an
    /// OldSave stays, until it is imported.
    static void installWhenFresh();
    static void ResetDatabase(bool IsDeleteData);  // false keeps the no-ads purchase
    static void DeleteData() { ResetDatabase(true); }
    /// Lets the next start delete the data if the game ends before DeleteData is called.
    static void deleteDataAtNextStart();
    static bool isDeletionDue();

    void onWake() override;
};

class OfflineDeductionForDB {
public:
    /// Records spending while the player is offline or signed out, for the cloud save to subtract later.
    static void DeductOffline(std::string_view key, int amount);
};

}  // namespace vantorel
