/*
 * Draws progress through milestones that each take an equal share of the bar. show checks and
 * stores them, reuses or adds markers and jumps to the value, while animateTo moves there step by
 * step. Both draw through display, which sets the fill, the count and the states of the markers.
 * value_ is the latest value and decides what a tap does; displayed_ is the one on the screen,
 * which lags behind during a motion.
 */
#include "rewards/widgets/milestone_bar.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/ui/button.h"
#include "rewards/tooltip/reward_info_popup.h"

namespace vantorel {

DEFINE_COMPONENT(MilestoneMarker)
DEFINE_COMPONENT(MilestoneBar)

float evenFill(const std::vector<int>& thresholds, float value) {
    float filled = 0, start = 0;
    for (const int threshold : thresholds) {
        const auto end = float(threshold);
        // Each milestone adds its share as far as the value has come from the threshold before it.
        // With 30 and 90, a value of 60 gives 1/2 + 1/2 * 30/60 = 0.75. Equal neighbours, or a
        // first threshold of 0, could divide zero by zero, and show rejects them.
        filled += clamp01((value - start) / (end - start)) / float(thresholds.size());
        start = end;
    }
    return filled;
}

std::vector<int> thresholdsOf(const std::vector<Milestone>& milestones) {
    std::vector<int> thresholds;
    for (const Milestone& milestone : milestones) thresholds.push_back(milestone.threshold);
    return thresholds;
}

void MilestoneMarker::show(const Milestone& milestone, const PictureName& chest) {
    // setState reads this to decide whether the amount is visible, so show has to run first.
    isSingleReward_ = milestone.rewards.size() == 1 && milestone.picture.empty();
    if (isSingleReward_) {
        prize->Show(milestone.rewards.front());
    } else {
        prize->picture->picture = chest;
        prize->unlimited->setActive(false);
    }
    threshold->text = std::to_string(milestone.threshold);
}

void MilestoneMarker::setState(MilestoneState wanted) {
    // display calls this at each step of a motion. Only a change may restart the clock, or the hop
    // would be held at its beginning.
    if (wanted != state) claimableSeconds_ = 0;
    state = wanted;
    rays->setActive(state == MilestoneState::Claimable);
    check->setActive(state == MilestoneState::Claimed);
    if (open) {
        open->setActive(state == MilestoneState::Claimable);
        threshold->object().setActive(state == MilestoneState::Locked);
    }
    prize->amount->object().setActive(isSingleReward_ && !check->active());  // the check mark would cover it
    prize->picture->show(state == MilestoneState::Claimed ? "open" : "");
}

void MilestoneMarker::onUpdate(float) {
    constexpr float ClaimableScale = 1.2f, GrowthRate = 14, RayDegreesPerSecond = 25;
    constexpr float HopHeight = 18, HopSeconds = .4f, HopPeriod = 1.2f;
    const float seconds = gameClock().realDelta;  // popups move while the game is paused
    const bool claimable = state == MilestoneState::Claimable;
    Object& shown = prize->object();
    shown.scale = lerp(shown.scale, Vec2{1, 1} * (claimable ? ClaimableScale : 1), clamp01(GrowthRate * seconds));
    if (claimable) claimableSeconds_ += seconds;
    // One hop fills the first 0.4 of every 1.2 seconds, and the clamp keeps the marker down for
    // the rest. At 0.2 seconds, hop is 0.5 and the height 18. Outside the claimable state the
    // clock stands at 0, and so does the height.
    const float hop = clamp01(std::fmod(claimableSeconds_, HopPeriod) / HopSeconds);
    shown.position.y = HopHeight * std::sin(hop * std::numbers::pi_v<float>);
    rays->rotation = -RayDegreesPerSecond * claimableSeconds_;
}

void MilestoneBar::show(std::vector<Milestone> milestones, int value) {
    // Starting at 0 makes the check cover the first threshold as well. It runs before anything is
    // stored, so a throw leaves the old milestones in place.
    int previous = 0;
    for (const Milestone& milestone : milestones)
        if (milestone.threshold <= std::exchange(previous, milestone.threshold))
            throw std::invalid_argument("the thresholds of milestones must be positive and ascending");

    milestones_ = std::move(milestones);
    const size_t total = milestones_.size();
    while (markers_.size() < total) addMarker();
    for (size_t i = 0; i < markers_.size(); i++) {
        Object& marker = markers_[i]->object();
        marker.setActive(i < total);
        if (i >= total) continue;
        const float along = float(i + 1) / float(total);
        const float scale = std::min(1.f, object().box().size().x / float(total) / marker.size.x);
        marker.anchorMin = marker.anchorMax = {along, .5f};
        marker.scale = {scale, scale};
        markers_[i]->show(milestones_[i], chestOf(int(i)));
    }
    placeCount();
    // A motion that still runs would go on to draw its old values over the new one.
    moving_.kill();
    value_ = value;
    display(float(value));
}

PictureName MilestoneBar::chestOf(int index) const {
    const PictureName& own = milestones_.at(size_t(index)).picture;
    // Spreads the chests over the milestones: with 3 chests and 5 milestones, the indices are 0,
    // 1, 1, 2, 2. chests may be empty only if every milestone has its own picture, because show
    // asks for the chest of each.
    return own.empty() ? chests.at((size_t(index + 1) * chests.size() - 1) / milestones_.size()) : own;
}

Tween MilestoneBar::animateTo(int value) {
    constexpr float ShortestSeconds = .35f, SecondsForWholeBar = 1.2f;
    moving_.kill();
    value_ = value;
    // A value far beyond the last threshold would make the bar rush to its end.
    const float target = float(std::clamp(value, 0, milestones_.empty() ? 0 : milestones_.back().threshold));
    const float seconds = ShortestSeconds + SecondsForWholeBar * std::abs(fillAt(target) - fillAt(displayed_));
    return moving_ = change(*this, displayed_, target, seconds, [this](float now) { display(now); }).realTime();
}

void MilestoneBar::setClaimed(int index) {
    milestones_.at(size_t(index)).claimed = true;
    display(displayed_);
}

MilestoneState MilestoneBar::stateAt(size_t index, float value) const {
    const Milestone& milestone = milestones_.at(index);
    if (milestone.claimed) return MilestoneState::Claimed;
    // Rounds as the count does, so 29.6 reads as 30 and also lights up a milestone at 30.
    const bool isReached = std::round(value) >= float(milestone.threshold);
    return isReached && !milestone.withheld ? MilestoneState::Claimable : MilestoneState::Locked;
}

void MilestoneBar::addMarker() {
    const int index = int(markers_.size());
    Object& marker = create(markerTemplate, object(), "Milestone-" + std::to_string(index + 1));
    marker.need<Button>().click.add(*this, [this, index] { tapped(index); });
    markers_.emplace_back(&marker.need<MilestoneMarker>());
}

// The count stands in the bar before the first milestone, or above its middle when there is too little space.
void MilestoneBar::placeCount() {
    constexpr float Inset = 24, MarkerClearance = 70, NarrowestInside = 150, WidthAbove = 320, HeightAbove = 114;
    Object& label = count->object();
    label.setActive(!milestones_.empty());
    if (milestones_.empty()) return;
    // On a bar 864 wide, three milestones leave 288 - 24 - 70 = 194, and the count goes inside.
    // Four leave 122, so it goes above.
    const float space = object().box().size().x / float(milestones_.size()) - Inset - MarkerClearance;
    const bool inside = space >= NarrowestInside;
    label.size.x = inside ? space : WidthAbove;
    label.position = inside ? Vec2{Inset, 0} : Vec2{(object().box().size().x - WidthAbove) / 2, HeightAbove};
}

void MilestoneBar::display(float value) {
    const int goal = milestones_.empty() ? 0 : milestones_.back().threshold;
    displayed_ = std::clamp(value, 0.f, float(goal));
    fill->amount = fillAt(displayed_);
    // The first unclaimed milestone sets the goal, even when the value has passed it. Once all are
    // claimed, the last threshold does.
    const auto next = std::ranges::find(milestones_, false, &Milestone::claimed);
    const int counted = countsToNext && next != milestones_.end() ? next->threshold : goal;
    constexpr int LongestGoal = 999;  // a longer one would leave too little room, and stands below its milestone
    count->text = std::to_string(std::lround(displayed_));
    if (counted <= LongestGoal) count->text += " / " + std::to_string(counted);
    for (size_t i = 0; i < milestones_.size(); i++) markers_[i]->setState(stateAt(i, displayed_));
}

void MilestoneBar::tapped(int index) {
    if (stateOf(index) == MilestoneState::Claimable)
        claimTapped.raise(index);
    else if (const Milestone& milestone = milestones_[size_t(index)]; !milestone.rewards.empty())
        showRewardInfo(marker(index), {.text = milestone.info, .rewards = milestone.rewards});
}

}  // namespace vantorel
