/*
 * Shows a list of hints one after another and stores under HintName that they were completed.
 * ActivateHint locks input for the delay, and then each hint's closing callback starts the next.
 * The callback of the last one saves the flag and raises HintCompletedEvent.
 */
#include "ui/hints/sequential_hint_controller.h"

#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/view/hidden.h"
#include "ui/hints/common_hint_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(SequentialHintController)

bool SequentialHintController::IsHintCompleted() const { return !ShowTutorials.get() || SPrefs::GetBool(HintName); }

void SequentialHintController::ActivateHint(float delay) {
    if (IsResetEveryTime) SPrefs::SetBool(HintName, false);
    // A call while an earlier start is still waiting is ignored.
    if (!IsHintCompleted() && !starting_.running()) starting_ = startAfter(delay);
}

Routine SequentialHintController::startAfter(float delay) {
    OpenPopupContainer::IsOpenAnyOtherPopup().take(*this);
    state<Input>().locks.take(*this);
    co_await realSeconds(delay);
    // The locks must go before the wait below, or the running tutorial couldn't receive the taps
    // it may need.
    unlock();
    co_await until([] { return !OpenPopupContainer::CheckTutorialIsRunning(); });  // one hand at a time
    ActivateHintIndex(0);
}

void SequentialHintController::unlock() {
    OpenPopupContainer::IsOpenAnyOtherPopup().drop(*this);
    state<Input>().locks.drop(*this);
}

void SequentialHintController::ActivateHintIndex(size_t index) {
    const HintClass& hint = HintObjects.at(index);
    if (!hint.obj || !isShown(*hint.obj)) return;  // its screen has closed, so the sequence starts again next time
    CommonHintController::instance->HintActivate(hint, [self = Ref(this), index] {
        // If this component is gone when the hint closes, the sequence ends without being stored
        // as completed.
        if (!self) return;
        if (index + 1 < self->HintObjects.size()) return self->ActivateHintIndex(index + 1);
        SPrefs::SetBool(self->HintName, true);
        self->HintCompletedEvent();
    });
}

}  // namespace vantorel
