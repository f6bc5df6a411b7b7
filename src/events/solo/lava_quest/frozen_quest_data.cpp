/*
 * Works out the pot, the number of players left and the winner's share. The opponents aren't
 * stored: their number is computed again from the seed of the match and the streak, so the screens
 * and the payout agree as long as both pass the same seed.
 */
#include "events/solo/lava_quest/frozen_quest_data.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "engine/base/random.h"
#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {

const FrozenQuestData& FrozenQuestData::get() { return resource<FrozenQuestData>("events/solo/lava_quest"); }

int FrozenQuestData::_totalRewardCoins() const {
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(EventCalenderName::LavaQuest);
    // A missing or empty sheet, or an amount that isn't positive, falls back to the local pot.
    if (!sheet || sheet->list.empty() || sheet->list.front().rewardList.empty()) return totalRewardCoins;
    const RewardDataType& pot = sheet->list.front().rewardList.front();
    return pot.Amount > 0 ? pot.Amount : totalRewardCoins;
}

int FrozenQuestData::GetTotalPlayersLeft(int randomSeed, int streak) const {
    const int steps = totalLevelStreakToCompleteForWin;
    streak = std::clamp(streak, 0, steps);
    Random random(uint64_t(randomSeed) + 1);
    const Curve& curve = random.pick(levelPlayersLeftCurves).curve;
    int extra = 0;
    // Draws once per step and keeps the last value, so a step has the same extra whenever it is
    // asked for. A streak of 3 takes the fourth draw.
    for (int i = 0; i <= streak; i++) extra = int(random.range(playersToAdd.x, playersToAdd.y));
    const float part = steps > 0 ? float(streak) / float(steps) : 0;
    const int left = int(curve(part) * float(totalNumberOfPlayersThatCanJoin)) + extra;
    // At least one player is left, the winner, which also keeps share() from dividing by zero.
    return std::clamp(left, 1, totalNumberOfPlayersThatCanJoin);
}

RewardDataType FrozenQuestData::share(int randomSeed) const {
    RewardDataType reward = GetReward();
    reward.Amount /= GetTotalPlayersLeft(randomSeed, totalLevelStreakToCompleteForWin);
    return reward;
}

}  // namespace vantorel
