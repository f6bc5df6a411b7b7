// The values in the save that only analytics events report, such as all coins that the player has ever earned. The save
// has none while the player refuses usage statistics:
//
//     Statistics::countUp(DBKeys::LevelAttemptString(level, subLevel));
//
// stored_statistics.cpp deletes them after a refusal, so add new ones there.
#pragma once
#include <string>

#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

struct Statistics {
    virtual ~Statistics() = default;
    virtual bool areAllowed() const { return true; }

    static void countUp(const std::string& key);  // does nothing if they aren't allowed
};

/// What follows the name of a reward in the keys of its totals.
struct RewardTotals {
    static constexpr const char *Earned = "_Earn", *Spent = "_Spend", *Balance = "Balance";
    static constexpr const char *EarnedSinceReport = "SP_BE_New", *SpentSinceReport = "SP_BS_New";
};

}  // namespace vantorel
