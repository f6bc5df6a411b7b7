/*
 * Puts downloaded targets and rewards in the place of built-in ones. withSheet collects the
 * targets of the sheet and lets replaceTargets check them; only if they are accepted does it take
 * over the rewards too.
 */
#include "events/framework/sheet_targets.h"

#include <algorithm>
#include <functional>
#include <set>

#include "leveldata/sheets/ab_testing_events_helper.h"

namespace vantorel {
namespace {

/// The events whose wrong sheet was reported in this run.
struct ReportedSheets : std::set<EventCalenderName> {};

}  // namespace

bool replaceTargets(EventCalenderName event, std::vector<int>& targets, const std::vector<int>& downloaded) {
    // Merging works on a copy, so a refused result leaves the targets alone. {10, 20, 30} with {5,
    // 15} gives {5, 15, 30}; surplus downloaded values are ignored.
    std::vector<int> merged = targets;
    std::copy_n(downloaded.begin(), std::min(downloaded.size(), merged.size()), merged.begin());
    // Equal neighbours are refused as well. Since the values rise, a positive first one proves the
    // rest positive.
    if (std::ranges::adjacent_find(merged, std::greater_equal()) == merged.end() &&
        (merged.empty() || merged.front() > 0)) {
        targets = std::move(merged);
        return true;
    }
    // insert reports true only for a new element, which limits the message to one for each event.
    if (state<ReportedSheets>().insert(event).second)
        DebugClass::DebugErrorMessage(nameOf(event) + " ABTesting Wrong Format: the targets must be positive and rise");
    return false;
}

std::vector<Milestone> withSheet(EventCalenderName event, std::vector<Milestone> builtIn) {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<CommonEventReward_WithTarget_GoogleSheet>(event);
    if (!sheet) return builtIn;

    std::vector<int> targets = thresholdsOf(builtIn), downloaded;
    for (const EventRewardClass_WithTarget& row : sheet->list) downloaded.push_back(row.Target);
    if (!replaceTargets(event, targets, downloaded)) return builtIn;

    for (size_t i = 0; i < builtIn.size(); i++) {
        builtIn[i].threshold = targets[i];
        // Ranks count from 1, the milestones here from 0.
        const auto row = std::ranges::find(sheet->list, int(i) + 1, &EventRewardClass_WithTarget::Rank);
        if (row != sheet->list.end() && !row->rewardList.empty()) builtIn[i].rewards = row->rewardList;
    }
    return builtIn;
}

}  // namespace vantorel
