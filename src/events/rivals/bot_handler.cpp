/*
 * Picks at random how many seconds each rival needs for a point, turns elapsed time into points,
 * and fills in a rival's row. A base time of 20 seconds or more leads to the wide choice of
 * offsets, a shorter one to alternating fast and slow rivals. The chosen timer becomes the rival's
 * LevelTime.
 */
#include "events/rivals/bot_handler.h"

#include <algorithm>

#include "core/session/global_variable.h"
#include "engine/scene/game.h"
#include "social/data/team_module_scriptable.h"

namespace vantorel {
namespace {

constexpr int ShortestBase = 20;

using Pool = std::vector<int>;
const Pool Fast{-30, -20, -10}, Slow{20, 40, 50, 60, 80, 100};
const Pool Wide{-30, -20, -10, 0, 20, 40, 50, 60, 80, 100, 130, 140, 160};

int baseOf(int baseTime) { return baseTime ? baseTime : GlobalVariable::BotScoreIncreaseBaseTimer(); }

}  // namespace

std::vector<int> BotHandler::GetBotTimersNew(int TotalTimers, int Range, int baseTime) {
    const int base = baseOf(baseTime);
    if (base >= ShortestBase) return getWideBotTimers(TotalTimers, Range, base);

    Random& random = game().random;
    std::vector<int> timers;
    // Even places get a fast rival and odd ones a slow rival. With a Range of 30, the first one
    // takes 20, 30 or 40 seconds.
    for (int i = 0; i < TotalTimers; i++) timers.push_back(Range + ShortestBase + random.pick(i % 2 ? Slow : Fast));
    return timers;
}

std::vector<int> BotHandler::getWideBotTimers(int TotalTimers, int Range, int baseTime) {
    const int middle = Range + std::max(baseOf(baseTime), ShortestBase);
    Pool left;
    std::vector<int> timers;
    while (int(timers.size()) < TotalTimers) {
        // Offsets are dealt like cards, so none comes twice among the first 13 timers. The 14th
        // starts a newly shuffled set.
        if (left.empty()) left = Wide, game().random.shuffle(left);
        timers.push_back(middle + left.back());
        left.pop_back();
    }
    return timers;
}

int BotHandler::GetBotScore(double TotalSpendTime, int LevelTime, int maxSpendTime) {
    // Cuts down to whole points: 200 seconds with a limit of 150 and a LevelTime of 60 give 2.
    // LevelTime must not be 0.
    return int(std::min(TotalSpendTime, double(maxSpendTime)) / LevelTime);
}

Rival BotHandler::GenerateBotData(int botTimer, int startScore, int reachScore) {
    const TeamModuleScriptable& screens = socialScreens();
    Random& random = game().random;
    Rival rival;
    rival.UserID = std::to_string(random.range(100000000, 999999999));
    rival.DisplayName = screens.GetRandomName(random);
    rival.Avtar = random.range(0, int(screens.AvtarSpritePicList.size()));
    rival.Frame = random.range(0, int(screens.AvtarFrameList.size()));
    rival.StartScore = startScore;
    rival.ReachScore = reachScore;
    rival.LevelTime = botTimer;
    return rival;
}

}  // namespace vantorel
