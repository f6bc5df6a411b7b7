#include "levelplay/stations/move_to_dustbin_touch_mode.h"

#include "levelplay/stations/multi_tap.h"

namespace vantorel {

void MoveToDustbinTouchMode::choose(int taps) {
    if (taps != MultiTap::TouchCount()) MultiTap::SetTouchCount(taps);
    showChoice();
    ClosePanel();
}

void MoveToDustbinTouchMode::showChoice() {
    int taps = MultiTap::TouchCount();
    Touch2Selected->setActive(taps == 2);
    Touch3Selected->setActive(taps == 3);
    if (pausePanelCounter) pausePanelCounter->text = std::to_string(taps);
}

}  // namespace vantorel
