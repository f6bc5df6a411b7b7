/*
 * Works out from the chests and the value what the button offers. show() stores both and chooses
 * the label, and Go() later asks the same questions in the same order, so the tap does what the
 * label says. Without a popup or an event, the chests alone decide.
 */
#include "events/framework/event_progress.h"

#include <algorithm>

#include "events/framework/timed_event.h"
#include "progression/map/auto_open_level_panel.h"
#include "ui/language/localization.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

DEFINE_COMPONENT(EventProgress)

void EventProgress::onWake() {
    const auto* popup = object().getInParents<PopOpenCloseAnim>();
    event_ = popup ? timedEvent(popup->object().id()) : nullptr;
    bar->claimTapped.listen(*this, [this](int chest) { claimTapped.raise(chest); });
}

// With chests at 30 and 90 and a value of 95, the result is 0, then 1 once the first is claimed,
// then -1.
int EventProgress::reachedChest() const {
    const auto reached = std::ranges::find_if(
        chests_, [&](const Milestone& chest) { return !chest.claimed && value_ >= chest.threshold; });
    return reached == chests_.end() ? -1 : int(reached - chests_.begin());
}

bool EventProgress::hasPrize() const { return reachedChest() >= 0 || (event_ && event_->hasPrize()); }

// An empty list of chests counts as finished, too.
bool EventProgress::isFinished() const {
    return std::ranges::all_of(chests_, &Milestone::claimed) || (event_ && !event_->isGoingOn());
}

void EventProgress::show(const std::vector<Milestone>& chests, int value) {
    chests_ = chests;
    value_ = value;
    if (event_) goal->text = GetLocalizedString(event_->row().goal.empty() ? event_->row().news : event_->row().goal);
    bar->show(chests, value);
    next->show(chests, *bar);
    label->text = GetLocalizedString(hasPrize()     ? translatable("Claim")
                                     : isFinished() ? translatable("Finished")
                                                    : translatable("Play"));
}

void EventProgress::Go() {
    // A prize comes before the end of the event, so it can still be claimed when the event is
    // over.
    if (hasPrize()) return claimAll ? claimAll() : claimTapped.raise(reachedChest());
    // Asked before the popup closes, so that nothing of this component is needed afterwards.
    const bool isFinished = this->isFinished();
    if (auto* popup = object().getInParents<PopOpenCloseAnim>()) popup->ClosePanel();
    if (!isFinished && AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

}  // namespace vantorel
