// What the player owns and has reached, by the names under which it is stored.
#pragma once
#include <map>
#include <set>
#include <string>

namespace vantorel {

using Belongings = std::map<std::string, std::string, std::less<>>;

/// Reads the balances, the progress and the events' progress from the save.
Belongings readBelongings();

/// Returns what differs between the save that a kill has left and the same save on the map, before the first tap there.
/// What changes with each start, such as a streak that ends, is left out.
std::string differences(const Belongings& left, const Belongings& found);

/// Names the events and daily features in which a reward waits for a tap.
std::set<std::string> waitingRewards();

/// Changes when an event begins or ends, which resets its progress.
size_t eventWindows();

}  // namespace vantorel
