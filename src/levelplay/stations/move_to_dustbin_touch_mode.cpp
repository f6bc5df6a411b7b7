/*
 * Saves the player's choice of two or three taps through MultiTap and shows it in the popup and in
 * a label. Both read it back from TouchCount.
 */
#include "levelplay/stations/move_to_dustbin_touch_mode.h"

#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MoveToDustbinTouchMode)
DEFINE_COMPONENT(DustbinTapsCounter)

void MoveToDustbinTouchMode::choose(int taps) {
    if (taps != MultiTap::TouchCount()) MultiTap::setTouchCount(taps);
    showChoice();
    ClosePanel();
}

void MoveToDustbinTouchMode::showChoice() {
    int taps = MultiTap::TouchCount();
    Touch2Selected->setActive(taps == 2);
    Touch3Selected->setActive(taps == 3);
}

// Polls on each frame, so a new choice shows up without a signal.
void DustbinTapsCounter::onUpdate(float) {
    object().need<Text>().text =
        MultiTap::TouchCount() == 3 ? GetLocalizedString("3 taps") : GetLocalizedString("2 taps");
}

}  // namespace vantorel
