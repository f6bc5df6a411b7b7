/*
 * Shows a milestone bar together with the rewards of the next milestone. A tap on the bar marks a
 * milestone as claimed, which moves the row of rewards on.
 */
#include "playtest/samples/milestone_sample.h"

#include <algorithm>

namespace vantorel {

DEFINE_COMPONENT(MilestoneSample)

void MilestoneSample::onCreated() {
    bar->claimTapped.listen(*this, [this](int index) { markClaimed(index); });
}

void MilestoneSample::onOpening() {
    bar->show(milestones, progress);
    showNextRewards();
}

void MilestoneSample::addProgress(int amount) { bar->animateTo(progress += amount); }

void MilestoneSample::markClaimed(int index) {
    milestones.at(size_t(index)).claimed = true;
    bar->setClaimed(index);
    showNextRewards();
}

void MilestoneSample::showNextRewards() {
    const auto next = std::ranges::find(milestones, false, &Milestone::claimed);
    // When all are claimed, the last rewards stay; the list must not be empty.
    nextRewards->show(next == milestones.end() ? milestones.back().rewards : next->rewards);
}

}  // namespace vantorel
