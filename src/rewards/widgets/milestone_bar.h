// A progress bar with rewards along it: <object id="Progress" template="rewards/milestone_bar" at="612 288 864 76"/>
//
//     bar->claimTapped.listen(*this, [this](int index) { claimChest(index); });
//     bar->show({{.threshold = 30, .rewards = small, .claimed = true}, {.threshold = 90, .rewards = large}}, lastSeen);
//     bar->animateTo(served);
//
// The bar only shows. Its owner stores the progress, pays the rewards and then calls setClaimed.
#pragma once
#include <vector>

#include "engine/base/signal.h"
#include "engine/motion/tween.h"
#include "rewards/catalogue/reward_view.h"

namespace vantorel {

struct Milestone {
    int threshold = 0;  // the value at which it is reached
    std::vector<RewardDataType> rewards{};
    bool claimed = false;
    PictureName picture{};  // empty: a single reward shows itself, and several show a chest
    bool withheld = false;  // the player can't claim it, even when it is reached
    std::string info{};     // in English; explains it together with its rewards
    RECORD(Milestone, threshold, rewards, claimed, picture)
};

ENUM(MilestoneState, Locked, Claimable, Claimed)

/// Returns the filled part of a bar whose milestones are evenly spaced, from 0 to 1.
float evenFill(const std::vector<int>& thresholds, float value);
std::vector<int> thresholdsOf(const std::vector<Milestone>&);

/// One milestone on the bar: template rewards/milestone.
class MilestoneMarker : public Component {
    COMPONENT(MilestoneMarker, prize, threshold, rays, check, open, state)

    Ref<RewardView> prize;
    Ref<Text> threshold;
    Ref<Object> rays, check;
    Ref<Object> open;  // optional: takes the threshold's place while the milestone can be claimed
    MilestoneState state = MilestoneState::Locked;  // as it is drawn; change it with setState

    void show(const Milestone&, const PictureName& chest);
    void setState(MilestoneState);
    void onUpdate(float) override;

private:
    bool isSingleReward_ = false;
    float claimableSeconds_ = 0;
};

/// The milestones are evenly spaced, whatever their thresholds, and the last one stands at the right end.
class MilestoneBar : public Component {
    COMPONENT(MilestoneBar, fill, count, countsToNext, markerTemplate, chests)

    Ref<Image> fill;
    Ref<Text> count;            // "62 / 90", or only the value when the goal is long
    bool countsToNext = false;  // counts up to the next milestone, and not to the last
    std::string markerTemplate = "rewards/milestone";
    std::vector<PictureName> chests;  // from plain to precious; the last milestone gets the last one

    /// Raised with the index of a claimable milestone that was tapped. A tap on any other shows its rewards.
    Signal<int> claimTapped;

    /// Replaces the milestones and jumps to the value. Throws unless the thresholds are positive and ascending.
    void show(std::vector<Milestone>, int value);
    /// Moves the bar to a new value. Each milestone lights up when the bar reaches it.
    Tween animateTo(int value);
    void setClaimed(int index);

    /// Returns the state for the latest value, even while the bar is still moving there.
    MilestoneState stateOf(int index) const { return stateAt(size_t(index), float(value_)); }
    /// Returns the picture of a milestone's chest, even if the bar shows its single reward instead.
    PictureName chestOf(int index) const;
    /// Returns a milestone's object, for example for rewards to fly from.
    Object& marker(int index) const { return markers_.at(size_t(index))->object(); }

private:
    MilestoneState stateAt(size_t index, float value) const;
    float fillAt(float value) const { return evenFill(thresholdsOf(milestones_), value); }
    void addMarker();
    void placeCount();
    void display(float value);
    void tapped(int index);

    std::vector<Milestone> milestones_;
    std::vector<Ref<MilestoneMarker>> markers_;  // those beyond the milestones are switched off, for later use
    int value_ = 0;
    float displayed_ = 0;
    Tween moving_;
};

}  // namespace vantorel
