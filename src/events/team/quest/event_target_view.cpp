/*
 * Shows what a quest asks for and how far it has come. One component puts goals into a fixed set
 * of places, the other keeps a maximum and draws counts against it, at once or as a tween that
 * calls SetProgress at each step.
 */
#include "events/team/quest/event_target_view.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "events/team/quest/team_quest_data.h"
#include "ui/effects/counting.h"

namespace vantorel {

DEFINE_COMPONENT(EventTargetView)
DEFINE_COMPONENT(TeamQuestProgressView)

void EventTargetView::SetUI(const std::vector<TaskSingleQuestGoalData>& goals) {
    const auto text = [](int amount) { return "x" + std::to_string(amount); };
    // Goals of 20 and 20 show one "x20"; goals of 20 and 30 show an amount each.
    const bool isShared = goals.size() == 2 && goals[0].requiredAmount == goals[1].requiredAmount;
    for (size_t i = 0; i < pictures.size(); i++) {
        const bool isShown = i < goals.size();
        pictures[i]->object().parent()->setActive(isShown);
        amounts[i]->object().setActive(!isShared);
        // Beyond the last goal, goals[i] must not be read.
        if (!isShown) continue;
        pictures[i]->picture = goalPicture(goals[i].taskTarget);
        amounts[i]->text = text(goals[i].requiredAmount);
    }
    constexpr float Single = 1.3f, Pair = .88f;
    pictures.front()->object().parent()->parent()->scale = Vec2{1, 1} * (goals.size() == 1 ? Single : Pair);
    shared->object().setActive(isShared);
    if (isShared) shared->text = text(goals[0].requiredAmount);
}

void TeamQuestProgressView::InitializeProgressView(int max, int current) {
    // A tween still running would overwrite the new value.
    killTweens(*this);
    max_ = max;
    SetProgress(current);
}

void TeamQuestProgressView::SetProgress(double current) {
    label->text = std::to_string(int(current)) + "/" + std::to_string(max_);
    // A count of 50 with a maximum of 40 fills the bar, though the label reads "50/40". A maximum
    // of 0 leaves it empty.
    fill->amount = max_ > 0 ? float(std::clamp(current / max_, 0., 1.)) : 0;
}

void TeamQuestProgressView::SetProgressAnimation(int current, int target, float seconds, float delay) {
    // Shows the starting value at once, so it also stands there during the delay.
    InitializeProgressView(max_, current);
    countTo(*this, current, target, seconds, [this](double now) { SetProgress(now); }).delay(delay).realTime();
}

}  // namespace vantorel
