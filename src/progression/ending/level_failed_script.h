// The panel after a lost level: no reproach, and a way back to the map.
#pragma once
#include "progression/ending/level_goal.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class LevelFailedScript : public Component {
    COMPONENT(LevelFailedScript, popOpenCloseAnim, levelTxt, praise, goal)
    ACTIONS(QuitGamePlay)

    static inline Ref<LevelFailedScript> instance;

    void LevelFailed();
    void QuitGamePlay();

    Ref<PopOpenCloseAnim> popOpenCloseAnim;
    Ref<Text> levelTxt, praise;
    Ref<LevelGoal> goal;

    void onWake() override;

private:
    bool isLeaving_ = false;
};

}  // namespace vantorel
