// Makes up the rivals of a race: who they are and how fast they are.
#pragma once
#include <vector>

#include "events/rivals/rival_group.h"

namespace vantorel {

class BotHandler {
public:
    /// Returns the seconds in which each rival earns a point. They lie around `Range` + `baseTime`. Without a
    /// `baseTime`, the player's usual time for a level counts.
    static std::vector<int> GetBotTimersNew(int TotalTimers, int Range, int baseTime);
    /// Like GetBotTimersNew, but players who are new to the game also meet the wide choice of rivals.
    static std::vector<int> getWideBotTimers(int TotalTimers, int Range, int baseTime);

    /// Returns the points that a rival has earned after so many seconds. After `maxSpendTime`, nothing is added.
    static int GetBotScore(double TotalSpendTime, int LevelTime, int maxSpendTime);

    static Rival GenerateBotData(int botTimer, int startScore, int reachScore);
};

}  // namespace vantorel
