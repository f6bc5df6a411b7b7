// Reports the endless treasure to analytics: its start, its end and each claimed card.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

struct TreasureRecords {
    static void StartEvent();  // at most once a day
    static void CompletEvent();
    /// Only the main board's cards are reported. `target` is the number of cards that were claimed.
    static void CollectTargetEvent(SidePanels, SaleOfferCardType, int target, const std::vector<RewardDataType>&);

    static std::string PlayedLevelKey();
};

}  // namespace vantorel
