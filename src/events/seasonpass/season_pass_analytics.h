// Reports the main season pass to analytics.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

/// The calls ignore the other passes.
struct SeasonPassAnalytics {
    // Each of these two is reported once a day at most.
    static void StartEvent(SidePanels);
    static void CompletEvent(SidePanels);
    static void CollectTargetEvent(SidePanels, SeasonPassState track, int step, const std::vector<RewardDataType>&);
    static void CollectTargetEvent(SidePanels, const std::vector<RewardDataType>& chest);
};

}  // namespace vantorel
