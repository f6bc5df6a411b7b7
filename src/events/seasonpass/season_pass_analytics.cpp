/*
 * Turns the steps of the main season pass into analytics reports and drops calls for other panels.
 * The methods keep no state of their own: `reportsOf` builds the description of the reports anew
 * for a call, and `started`, `completed` or `paid` sends it on.
 */
#include "events/seasonpass/season_pass_analytics.h"

#include "events/framework/event_reports.h"
#include "events/seasonpass/season_pass_keys.h"

namespace vantorel {
namespace {

EventReports reportsOf(SidePanels panel) {
    return {.feature = ByteBrewEventsHeader::CookPass,
            .start = {SeasonPassKeys::CookPassStartKey + nameOf(panel)},
            .completion = {SeasonPassKeys::CookPassCompleteKey + nameOf(panel)},
            .startForgetsCompletion = true};
}

}  // namespace

void SeasonPassAnalytics::StartEvent(SidePanels panel) {
    if (panel == SidePanels::MainPanel) reportsOf(panel).started({.Target = nameOf(panel) + "_Started"});
}

void SeasonPassAnalytics::CompletEvent(SidePanels panel) {
    if (panel == SidePanels::MainPanel) reportsOf(panel).completed({.Target = nameOf(panel) + "_Complete"});
}

void SeasonPassAnalytics::CollectTargetEvent(SidePanels panel, SeasonPassState track, int step,
                                             const std::vector<RewardDataType>& rewards) {
    if (panel != SidePanels::MainPanel) return;
    // Step 3 ends the target in "_Target_3", after the names of the panel and the track.
    reportsOf(panel).paid(nameOf(panel) + "_" + nameOf(track) + "_Target_" + std::to_string(step), rewards);
}

void SeasonPassAnalytics::CollectTargetEvent(SidePanels panel, const std::vector<RewardDataType>& chest) {
    if (panel == SidePanels::MainPanel) reportsOf(panel).paid(nameOf(panel) + "_Target_CHEST", chest);
}

}  // namespace vantorel
