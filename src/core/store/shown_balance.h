// The balances that counters show. A reward is stored at once, but shown only when it has flown to its counter.
#pragma once
#include <algorithm>
#include <map>

#include "core/store/my_db.h"
#include "engine/scene/game.h"

namespace vantorel {

/// Use state<RewardsOnTheWay>(). It holds the amounts that are stored but not shown yet.
struct RewardsOnTheWay {
    std::map<RewardType, int> amounts;
};

/// Use this for display only. Payments and rules read MyDB.
inline int shownBalance(RewardType type) {
    const auto& amounts = state<RewardsOnTheWay>().amounts;
    auto onTheWay = amounts.find(type);
    return std::max(0, MyDB::GetRewardData(type) - (onTheWay == amounts.end() ? 0 : onTheWay->second));
}

}  // namespace vantorel
