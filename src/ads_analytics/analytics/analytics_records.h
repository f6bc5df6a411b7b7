// The records of the events about levels, balances and rewards. Reports depend on the names and the order of the keys.
#pragma once
#include <string>
#include <vector>

#include "core/services/byte_brew_game_events.h"
#include "core/session/level_progress.h"

namespace vantorel {

/// Returns the parameters of "LevelWin" or "LevelFail".
AnalyticsParameters ToDictionary(const LevelProgress&, bool isUserFailed, float secondsPlayed);

struct CurrencyBalance {
    int Truck = 0, Level = 0, SubLevel = 0;

    /// Reads the totals from the save, and then resets those that count from the previous call (the "SP_" keys).
    AnalyticsParameters ToDictionary() const;
};

/// What a pack of the shop has granted.
struct PurchaseBalance {
    int Truck = 0, Level = 0;
    std::string InApp_Id{};
    RewardSums boosters{};

    AnalyticsParameters ToDictionary() const;
};

/// The rewards that a feature has paid.
struct ByteBrewEventsRewards {
    std::string Eventname{};  // the header of the reward box
    Weekday WeekDay = Weekday::Sunday;
    int Truck = 0, Level = 0, SubLevel = 0;
    int Event_Levelunlock = 0, ReachLevel = 0, ReachSubLevel = 0;
    RewardSums rewards{};

    void AddScore(const RewardDataType& reward) { rewards.add(reward.rewardType, reward.Amount); }
    /// Returns the level that unlocks the timed event with this header, or 0 when EventUnlocks doesn't have it.
    int GetUnlockedAt() const;
    AnalyticsParameters ToDictionary();  // the record keeps the defaults that this call fills in
};

class GameEventsDataCollect {
public:
    /// Sends "Events", unless the name is blank. A `claim` with a header is reported without this call.
    static void AddEventRewardData(const std::string& EventName, const std::vector<RewardDataType>&);
};

}  // namespace vantorel
