// The next chest of an event, large, with what it holds.
//
//     <object id="Next" template="events/next_prize" at="612 426 864 262"/>
#pragma once
#include <vector>

#include "rewards/widgets/milestone_bar.h"
#include "rewards/widgets/reward_row.h"

namespace vantorel {

class NextPrize : public Component {
    COMPONENT(NextPrize, prize, chest, rewards, allOpen)

    Ref<Object> prize, allOpen;  // one of them is shown
    Ref<Image> chest;
    Ref<RewardRow> rewards;

    /// Shows the first chest of the bar that isn't claimed. Returns false when all are.
    bool show(const std::vector<Milestone>&, const MilestoneBar&);
};

}  // namespace vantorel
