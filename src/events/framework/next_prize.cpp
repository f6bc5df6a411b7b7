/*
 * Finds the first unclaimed milestone and shows its chest and rewards, or the allOpen object when
 * none is left.
 */
#include "events/framework/next_prize.h"

#include <algorithm>

namespace vantorel {

DEFINE_COMPONENT(NextPrize)

bool NextPrize::show(const std::vector<Milestone>& all, const MilestoneBar& bar) {
    const auto next = std::ranges::find(all, false, &Milestone::claimed);
    const bool isThere = next != all.end();
    prize->setActive(isThere);
    allOpen->setActive(!isThere);
    if (!isThere) return false;
    // The position in the list selects the chest: if the first two are claimed, this is index 2.
    chest->picture = bar.chestOf(int(next - all.begin()));
    rewards->show(next->rewards);
    return true;
}

}  // namespace vantorel
