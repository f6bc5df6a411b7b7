// The arrows that turn the map's pages of ten levels, and that lead to the previous or next truck. After the
// last truck come the bonus rounds.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class LevelNextPreviousController : public Component {
    COMPONENT(LevelNextPreviousController, leftButton, rightButton, previousTruckBtn, nextTruckBtn)
    ACTIONS(LeftClick, RightClick, PrevTruckClicked, NextTruckClicked)

    Ref<Object> leftButton, rightButton;
    Ref<Object> previousTruckBtn, nextTruckBtn;  // replace the arrows on the first and the last page

    void LeftClick() { turn(-1); }
    void RightClick() { turn(1); }
    void PrevTruckClicked();
    void NextTruckClicked();

    void onWake() override;
    void onUpdate(float) override;

private:
    void turn(int pages);
    bool leadsToBonusRounds_ = false;  // the last truck is shown, and all levels are won
};

}  // namespace vantorel
