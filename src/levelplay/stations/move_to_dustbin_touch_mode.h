// The popup in which the player chooses whether two or three quick taps throw food away.
#pragma once
#include "engine/ui/text.h"
#include "levelplay/stations/multi_tap.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The template levelplay/dustbin_taps uses it.
class MoveToDustbinTouchMode : public PopOpenCloseAnim {
    COMPONENT_FROM(MoveToDustbinTouchMode, PopOpenCloseAnim, Touch2Selected, Touch3Selected)
    ACTIONS(OnDoubleTouch_ButtonClicked, OnTripleTouch_ButtonClicked)

    Ref<Object> Touch2Selected, Touch3Selected;  // the check marks

    void OnDoubleTouch_ButtonClicked() { choose(2); }
    void OnTripleTouch_ButtonClicked() { choose(3); }

    void onStart() override { showChoice(); }

private:
    void choose(int taps);
    void showChoice();
};

/// Shows the chosen number of taps outside the popup.
class DustbinTapsCounter : public Component {
    COMPONENT(DustbinTapsCounter)

    void onUpdate(float) override;
};

}  // namespace vantorel
