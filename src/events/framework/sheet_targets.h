// Replaces the built-in targets and rewards of an event with those of its downloaded settings sheet:
//
//     struct Chests { std::vector<Milestone> chests; RECORD(Chests, chests) };
//     const std::vector<Milestone> chests = withSheet(EventCalenderName::FoodRush,
//     resource<Chests>("events/food_rush").chests);
#pragma once
#include <string>
#include <vector>

#include "leveldata/sheets/event_names.h"
#include "rewards/widgets/milestone_bar.h"

namespace vantorel {

/// For a sheet with targets and rewards (CommonEventReward_WithTarget_GoogleSheet). The sheet's first row gives the
/// first target, and the row with the rank 1 its rewards. What the sheet lacks stays built in, and a broken sheet
/// changes nothing.
std::vector<Milestone> withSheet(EventCalenderName, std::vector<Milestone> builtIn);

/// For sheets of other forms: replaces the first targets. Reports a result that isn't positive and ascending, and
/// returns false without a change.
bool replaceTargets(EventCalenderName, std::vector<int>& targets, const std::vector<int>& downloaded);

}  // namespace vantorel
