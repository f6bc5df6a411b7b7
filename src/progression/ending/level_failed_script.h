// The popup after a lost level. It encourages the player and leads back to the map.
#pragma once
#include "progression/ending/level_goal.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class LevelFailedScript : public Component {
    COMPONENT(LevelFailedScript, popOpenCloseAnim, levelTxt, praise, goal, upgrade)
    ACTIONS(QuitGamePlay, QutiToUpgrade)

    static inline const PopupRef<LevelFailedScript> instance;

    void LevelFailed();
    void QuitGamePlay();
    void QutiToUpgrade();  // leaves for the upgrade screen

    Ref<PopOpenCloseAnim> popOpenCloseAnim;
    Ref<Text> levelTxt, praise;
    Ref<LevelGoal> goal;
    Ref<Object> upgrade;  // the upgrade button, shown if there is something to upgrade

private:
    bool isLeaving_ = false;
};

}  // namespace vantorel
