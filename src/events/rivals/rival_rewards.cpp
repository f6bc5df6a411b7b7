/*
 * Finds an event's rewards by its id among the loaded races; an unknown id gives empty rewards.
 */
#include "events/rivals/rival_rewards.h"

#include <algorithm>

#include "engine/assets/resource.h"

namespace vantorel {

RivalRewards RivalRewardFile::of(const std::string& event) const {
    const auto found = std::ranges::find(races, event, &RivalRewards::event);
    return found == races.end() ? RivalRewards{} : *found;
}

const RivalRewardFile& rivalRewards() { return resource<RivalRewardFile>("events/rivals"); }

}  // namespace vantorel
