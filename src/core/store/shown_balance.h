// What counters tell. A reward is stored at once, but the player sees it only when it has flown to its counter.
#pragma once
#include <algorithm>
#include <map>

#include "core/store/my_db.h"
#include "engine/scene/game.h"

namespace vantorel {

/// state<RewardsOnTheWay>(): stored, but not yet seen.
struct RewardsOnTheWay {
    std::map<RewardType, int> amounts;
};

/// For every counter on a screen. Who pays or judges asks MyDB.
inline int ShownBalance(RewardType type) {
    const auto& amounts = state<RewardsOnTheWay>().amounts;
    auto onTheWay = amounts.find(type);
    return std::max(0, MyDB::GetRewardData(type) - (onTheWay == amounts.end() ? 0 : onTheWay->second));
}

}  // namespace vantorel
