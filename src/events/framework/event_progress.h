// The right side of an event's popup: what to do, the bar with its chests, the next chest's rewards and the button.
//
//     progress->claimTapped.listen(*this, [this](int chest) { open(chest); });
//     progress->show({{.threshold = 30, .rewards = small}, {.threshold = 90, .rewards = large}}, served);
#pragma once
#include <functional>
#include <vector>

#include "engine/ui/text.h"
#include "events/framework/next_prize.h"

namespace vantorel {

class TimedEvent;

/// Use it with the template events/progress. It only shows: the event stores the progress and pays.
class EventProgress : public Component {
    COMPONENT(EventProgress, goal, bar, next, label)
    ACTIONS(Go)

    Ref<Text> goal;  // the `goal` of the event's row
    Ref<MilestoneBar> bar;
    Ref<NextPrize> next;  // the chest that can be claimed, or else the next one
    Ref<Text> label;      // "Claim", "Play" or "Finished"

    /// Raised with the index of a reached chest, by a tap on it or on "Claim". The index is -1 when only an earlier
    /// window has left something to collect.
    Signal<int> claimTapped;

    /// Set it when the button should claim all reached chests together.
    std::function<void()> claimAll;

    void show(const std::vector<Milestone>&, int value);
    /// Claims the first reached chest. If there is nothing to collect, it leaves the popup and opens the next level.
    /// When the event is over, it only leaves.
    void Go();

    void onWake() override;

private:
    int reachedChest() const;
    bool hasPrize() const;
    bool isFinished() const;
    Ref<TimedEvent> event_;
    std::vector<Milestone> chests_;
    int value_ = 0;
};

}  // namespace vantorel
