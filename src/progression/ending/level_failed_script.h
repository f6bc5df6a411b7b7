// The popup after a lost level. It says why, encourages the player and leads back to the map.
#pragma once
#include "progression/ending/level_goal.h"
#include "progression/ending/loss_reason.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class LevelFailedScript : public Component {
    COMPONENT(LevelFailedScript, popOpenCloseAnim, levelTxt, praise, reason, goal, upgrade)
    ACTIONS(QuitGamePlay, QutiToUpgrade)

    static inline const PopupRef<LevelFailedScript> instance;

    void LevelFailed();
    void QuitGamePlay();
    void QutiToUpgrade();  // leaves for the upgrade screen

    Ref<PopOpenCloseAnim> popOpenCloseAnim;
    Ref<Text> levelTxt, praise;
    Ref<LossReason> reason;
    Ref<LevelGoal> goal;
    Ref<Object> upgrade;  // the upgrade button, shown if there is something to upgrade

private:
    bool isLeaving_ = false;
};

}  // namespace vantorel
