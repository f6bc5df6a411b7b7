// The values of the lava quest, from assets/data/events/solo/lava_quest.xml.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/ease.h"

namespace vantorel {

struct PlayersLeftCurve {
    Curve curve;
    RECORD(PlayersLeftCurve, curve)
};

/// Get it with FrozenQuestData::get().
struct FrozenQuestData {
    int totalLevelStreakToCompleteForWin = 7;
    int totalNumberOfPlayersThatCanJoin = 100;
    int totalRewardCoins = 10000;  // the winners share them
    Vec2 playersToAdd;             // the range of the random extra players at each step
    int eventTotalRunTimeInMinutes = 30;
    int eventBreakInMinutes = 30;
    std::vector<PlayersLeftCurve> levelPlayersLeftCurves;  // from the progress (0 to 1) to the share of players left
    RECORD(FrozenQuestData, totalLevelStreakToCompleteForWin, totalNumberOfPlayersThatCanJoin, totalRewardCoins,
           playersToAdd, eventTotalRunTimeInMinutes, eventBreakInMinutes, levelPlayersLeftCurves)

    static const FrozenQuestData& get();

    /// The downloaded pot if there is one, and otherwise `totalRewardCoins`.
    int _totalRewardCoins() const;
    RewardDataType GetReward() const { return {RewardType::Coin, _totalRewardCoins()}; }
    /// Returns how many players are left after so many wins. The same seed always gives the same numbers.
    int GetTotalPlayersLeft(int randomSeed, int streak) const;
    /// Returns what each of the players who are left at the end gets.
    RewardDataType share(int randomSeed) const;
};

}  // namespace vantorel
