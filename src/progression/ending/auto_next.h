// The first levels follow one another without a return to the map.
#pragma once
#include <map>
#include <vector>

#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

struct AutoNext {
    static constexpr int levelToAutoNext = 6;

    /// In spite of its name, this is true while the levels still follow one another.
    static bool IsAutoNextLevelComplete();
    /// The levels that skip their start popup, and the boosters that they start with.
    static const std::map<int, std::vector<SelectBoosterKey>>& levelsToSkipLevelScreen();
};

}  // namespace vantorel
