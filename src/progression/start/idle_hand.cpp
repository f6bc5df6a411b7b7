/*
 * Shows the hand once isWanted has held for timeAfterShowHint seconds without a press; until then,
 * each press or failed condition makes onUpdate call wait, which hides the hand and moves the
 * deadline.
 */
#include "progression/start/idle_hand.h"

#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "ui/popups/open_popup_container.h"
#include "ui/preference_keys.h"

namespace vantorel {

DEFINE_COMPONENT(IdleHand)

void IdleHand::onEnable() { wait(); }

void IdleHand::wait() {
    idleHandObj->setActive(false);
    showAt_ = game().clock.realTime + double(timeAfterShowHint);
}

bool IdleHand::isWanted() const {
    const Object* open = OpenPopupContainer::GetCurrentToppopUp();
    const bool isOtherHandShown =
        OpenPopupContainer::CheckTutorialIsRunning() || OpenPopupContainer::IsOpenAnyOtherPopup().held();
    return SPrefs::GetInt(PreferenceKeys::Hint) == 0 && !isOtherHandShown &&
           OpenPopupContainer::GetOpenPopupCount() == 1 && open && object().isInside(*open);
}

void IdleHand::onUpdate(float) {
    if (state<Input>().pressed() || !isWanted()) return wait();
    // With the default of 6, a last press at 100 s shows the hand from 106 s on.
    if (game().clock.realTime >= showAt_) idleHandObj->setActive(true);
}

}  // namespace vantorel
