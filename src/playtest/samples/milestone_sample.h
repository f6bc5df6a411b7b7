// A sample of an event popup, with a MilestoneBar and a RewardRow. It stores nothing and pays nothing.
#pragma once
#include <vector>

#include "rewards/widgets/milestone_bar.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class MilestoneSample : public PopOpenCloseAnim {
    COMPONENT_FROM(MilestoneSample, PopOpenCloseAnim, bar, nextRewards, milestones, progress)
    ACTIONS(addProgress)

    Ref<MilestoneBar> bar;
    Ref<RewardRow> nextRewards;
    std::vector<Milestone> milestones;
    int progress = 0;

    void addProgress(int amount);

private:
    void onCreated() override;
    void onOpening() override;
    void markClaimed(int index);
    void showNextRewards();
};

}  // namespace vantorel
