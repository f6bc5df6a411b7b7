// Shows the participants of a race as the social screens and the ranked lists of events show players.
#pragma once
#include <vector>

#include "events/framework/ranked_list.h"
#include "events/rivals/rival_event.h"

namespace vantorel {

/// For a signed-in player it is their own record.
Player asPlayer(const Rival&);

/// Returns the prize of a place, which counts from 0. A place without a prize gives nothing.
std::vector<RewardDataType> prizeOf(const RivalEvent&, const Rival&, int place);

/// Returns the rows of the race's standings.
std::vector<RankedEntry> standingsOf(const RivalEvent&, const RivalGroup&);

}  // namespace vantorel
