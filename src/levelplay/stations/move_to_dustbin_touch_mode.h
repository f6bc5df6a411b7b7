// Where the player chooses whether two or three quick taps throw a thing away.
#pragma once
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// In the template levelplay/dustbin_taps.
class MoveToDustbinTouchMode : public PopOpenCloseAnim {
    COMPONENT_FROM(MoveToDustbinTouchMode, PopOpenCloseAnim, Touch2Selected, Touch3Selected, pausePanelCounter)
    ACTIONS(OnDoubleTouch_ButtonClicked, OnTripleTouch_ButtonClicked)

    Ref<Object> Touch2Selected, Touch3Selected;  // marks
    Ref<Text> pausePanelCounter;                 // shows the choice outside the panel

    void OnDoubleTouch_ButtonClicked() { choose(2); }
    void OnTripleTouch_ButtonClicked() { choose(3); }

    void onStart() override { showChoice(); }

private:
    void choose(int taps);
    void showChoice();
};

}  // namespace vantorel
