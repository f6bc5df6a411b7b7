// Where the player chooses whether two or three quick taps throw a thing away.
#pragma once
#include <string>

#include "engine/ui/text.h"
#include "levelplay/stations/multi_tap.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// In the template levelplay/dustbin_taps.
class MoveToDustbinTouchMode : public PopOpenCloseAnim {
    COMPONENT_FROM(MoveToDustbinTouchMode, PopOpenCloseAnim, Touch2Selected, Touch3Selected)
    ACTIONS(OnDoubleTouch_ButtonClicked, OnTripleTouch_ButtonClicked)

    Ref<Object> Touch2Selected, Touch3Selected;  // marks

    void OnDoubleTouch_ButtonClicked() { choose(2); }
    void OnTripleTouch_ButtonClicked() { choose(3); }

    void onStart() override { showChoice(); }

private:
    void choose(int taps);
    void showChoice();
};

/// Shows the choice outside the panel.
class DustbinTapsCounter : public Component {
    COMPONENT(DustbinTapsCounter)

    void onUpdate(float) override { object().need<Text>().text = std::to_string(MultiTap::TouchCount()); }
};

}  // namespace vantorel
