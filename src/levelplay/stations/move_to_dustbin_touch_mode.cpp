#include "levelplay/stations/move_to_dustbin_touch_mode.h"

namespace vantorel {

DEFINE_COMPONENT(MoveToDustbinTouchMode)
DEFINE_COMPONENT(DustbinTapsCounter)

void MoveToDustbinTouchMode::choose(int taps) {
    if (taps != MultiTap::TouchCount()) MultiTap::SetTouchCount(taps);
    showChoice();
    ClosePanel();
}

void MoveToDustbinTouchMode::showChoice() {
    int taps = MultiTap::TouchCount();
    Touch2Selected->setActive(taps == 2);
    Touch3Selected->setActive(taps == 3);
}

}  // namespace vantorel
