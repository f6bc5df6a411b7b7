/*
 * Turns what the tutorial overlay points at into presses and releases, one step per frame. A press
 * lasts until the next step, and a new one follows only after the reaction time.
 */
#include "playtest/tutorial_follower.h"

#include <utility>

#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "levelplay/stations/multi_tap.h"
#include "ui/tutorial/tutorial_manager.h"
#include "ui/tutorial/tutorial_view.h"

namespace vantorel {

bool TutorialFollower::isTutorialOn() {
    const auto& manager = TutorialManager::instance;
    return manager && manager->IsTutorialRunning();
}

std::optional<Vec2> TutorialFollower::pointedAt() {
    const TutorialView* view = TutorialView::find();
    if (!view || !view->isShown()) return {};
    if (view->goHand->active()) return view->goHand->worldPosition();
    if (view->goTapToContinue->active()) return view->goMsg->worldPosition();
    if (view->goCircle->active() && !view->shownData().showHand) return view->goCircle->worldPosition();
    return {};
}

bool TutorialFollower::step(float reaction) {
    constexpr float QuickTap = .1f;
    // The release comes before any look at the tutorial, so a press also ends when its tap has
    // closed the overlay.
    if (std::exchange(isPressing_, false)) {
        state<Input>().release(0);
        return true;
    }
    const std::optional<Vec2> point = isTutorialOn() ? pointedAt() : std::nullopt;
    if (!point) {
        waited_ = 0;
        quickTaps_ = 0;
        // A tutorial with nothing to tap still keeps the bot from other taps.
        return isTutorialOn();
    }
    waited_ += gameClock().realDelta;
    if (waited_ < (quickTaps_ > 0 ? QuickTap : reaction)) return true;
    // With a TouchCount of 3, the first tap sets this to 2, and two more follow at the short
    // interval.
    if (quickTaps_ > 0)
        quickTaps_--;
    else if (TutorialView::get().shownData().dustbinTutorial)
        quickTaps_ = MultiTap::TouchCount() - 1;
    waited_ = 0;
    state<Input>().press(0, *point);
    isPressing_ = true;
    return true;
}

}  // namespace vantorel
