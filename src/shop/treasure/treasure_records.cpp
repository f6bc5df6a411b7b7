/*
 * Sends the endless treasure's milestones to analytics through one set of settings, which
 * reports() builds anew for each call, so the calls have only the two save keys in common.
 */
#include "shop/treasure/treasure_records.h"

#include <algorithm>
#include <cctype>

#include "core/store/save_key.h"
#include "events/framework/event_reports.h"

namespace vantorel {
namespace {

SAVE_KEY_NAMED(EventStartKey, "EndlessStartKey")
SAVE_KEY_NAMED(EventCompleteKey, "EndlessCompleteKey")

EventReports reports() {
    return {.feature = ByteBrewEventsHeader::EndlessTreasure,
            .start = {EventStartKey},
            .completion = {EventCompleteKey, ReportPeriod::None},
            .startForgetsCompletion = true};
}

}  // namespace

std::string TreasureRecords::PlayedLevelKey() {
    return ByteBrewEventsHeader::PlayedLevelKey(ByteBrewEventsHeader::EndlessTreasure);
}

void TreasureRecords::StartEvent() { reports().started(); }
void TreasureRecords::CompletEvent() { reports().completed(); }

void TreasureRecords::CollectTargetEvent(SidePanels board, SaleOfferCardType type, int target,
                                         const std::vector<RewardDataType>& rewards) {
    if (board != SidePanels::MainPanel) return;
    std::string kind = nameOf(type);
    // std::toupper needs a value in the range of unsigned char, so the letter isn't taken as a
    // plain char.
    std::ranges::transform(kind, kind.begin(), [](unsigned char letter) { return char(std::toupper(letter)); });
    // Only the card type is put in capitals: a free card with target 3 on the main board gives
    // MainPanel_FREE_Target_3.
    reports().paid(nameOf(board) + "_" + kind + "_Target_" + std::to_string(target), rewards);
}

}  // namespace vantorel
