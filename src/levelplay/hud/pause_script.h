// The pause popup and the confirmation for quitting a level.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The popup of the pause. PauseScript fills it and handles its buttons.
class PausePopup : public PopOpenCloseAnim {
    COMPONENT_FROM(PausePopup, PopOpenCloseAnim, levelTxt, boosters)

    Ref<Text> levelTxt;
    Ref<Object> boosters;  // holds a BoosterToggle for each booster that can be chosen
};

class PauseScript : public Component {
    COMPONENT(PauseScript, PauseBtn)
    ACTIONS(PauseGamePlay, OpenPanel, ResumeGamePlay, OpenQuitConfirmation)

    static inline Ref<PauseScript> instance;

    Ref<Object> PauseBtn;
    PopupRef<PausePopup> popOpenCloseAnim;

    bool PauseGamePlay();  // returns false if pausing is not allowed now
    void ForcedPauseGamePlay();
    void OpenPanel();       // call it only while the level is paused
    void ResumeGamePlay();  // also activates the boosters that were selected during the pause
    void OpenQuitConfirmation();
    void UpdateBoosters();                 // call it when the stock of a booster changes
    bool CheckConditions_ForOpen() const;  // true if the level can NOT be paused now
    bool hasCostLife = true;               // false if the level was started with unlimited lives

    void onWake() override;
    void onStart() override;
    void onFocus(bool) override;

private:
    void SetPuaseBtn();
    void ApplyBoosterSelection();
};

/// Asks for confirmation before the player gives up the level.
class QuitConfirmationScript : public Component {
    COMPONENT(QuitConfirmationScript, popOpenCloseAnim, infoText, levelHeader, heartBeat, heartBreak)
    ACTIONS(QuitGamePlay, OpenPausePanel)

    static inline const PopupRef<QuitConfirmationScript> instance;

    Ref<PopOpenCloseAnim> popOpenCloseAnim;
    Ref<Text> infoText, levelHeader;
    Ref<Image> heartBeat;
    Ref<Object> heartBreak;

    void OpenPanel();
    void QuitGamePlay();
    void OpenPausePanel();  // cancels, and returns to the pause popup

private:
    bool hasInfiniteHeart = false;
    bool isQuit = false;
};

}  // namespace vantorel
