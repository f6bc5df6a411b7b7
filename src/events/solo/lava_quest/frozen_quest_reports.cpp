/*
 * Turns the milestones of a lava quest run into analytics reports, which share the description
 * that reports() builds anew for each call.
 */
#include "events/solo/lava_quest/frozen_quest_reports.h"

#include <string>

#include "core/progress/game_data_save.h"
#include "events/framework/event_reports.h"

namespace vantorel {
namespace {

/// Each run reports its start and its end.
EventReports reports() {
    return {.feature = ByteBrewEventsHeader::LavaQuest,
            .start = {"", ReportPeriod::None},
            .completion = {"", ReportPeriod::None}};
}

}  // namespace

void FrozenQuestReports::StartEvent() { reports().started({.Event_Start_Level = highestLevelUnlocked()}); }

// Ranks count from 0 and reports from 1, so rank 0 is sent as Target_1.
void FrozenQuestReports::CollectTargetEvent(int rank) { reports().paid("Target_" + std::to_string(rank + 1)); }

void FrozenQuestReports::EventComplete(const std::vector<RewardDataType>& rewards) {
    ByteBrewGameEvents record;
    record.AddRewards(rewards);
    reports().completed(record);
}

}  // namespace vantorel
