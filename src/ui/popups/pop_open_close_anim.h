// Panels that pop up over the screen. One is an object that begins with the template ui/popup and has this component:
//
//     <object id="Greeting" template="ui/popup" size="1000 700"><PopOpenCloseAnim/> ...
//
//     popup->CloseAction = [] { goOn(); };
//     popup->OpenPanel();
//
// Ask it at any time, also while it moves: the last word counts, and is carried out when the movement has ended.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/ease.h"
#include "engine/motion/tween.h"
#include "engine/scene/action.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"
#include "ui/popups/common_pop_up_opener.h"

namespace vantorel {

/// Places a panel: shown ones lie over the popup canvas, hidden ones are switched off in a holder. What a scene leaves
/// open comes from its OpenPopupContainer.
class PopupOpenCloseManager : public Component {
    COMPONENT(PopupOpenCloseManager, popupParent, UnsusedParentTransform, MyPanel)

    Ref<Object> popupParent, UnsusedParentTransform;
    Ref<Object> MyPanel;  // none: the component's own object

    Object* PopupParent();
    void ParentToCanvas(Object&);
    void RemoveParent(Object&);
    void TurnOnPanel() { ParentToCanvas(*MyPanel); }
    void TurnOffPanel() { RemoveParent(*MyPanel); }
};

class PopOpenCloseAnim : public PopupOpenCloseManager, public ICommonPopUp {
    COMPONENT_FROM(PopOpenCloseAnim, PopupOpenCloseManager, MyCanvasGroup, BlackBG, PanelObjectsForAnimation,
                   CustomEase, SkeletonObjects, byPassAnimaiton, BGEndAplhaValuew, playOnOffSound, offsetTest,
                   IsAutoClose, m_setBoundsToZero, IsExitPopup, BackCloseEvent)
    ACTIONS(OpenPanel, ClosePanel, Back)

    void OpenPanel();
    void ClosePanel();
    void Back();  // what the back key and the close button do: BackCloseEvent, or else ClosePanel

    std::function<void()> OpenAction;   // runs once, when it has opened
    std::function<void()> CloseAction;  // runs once, when it has closed; being covered for a while is no closing
    Action BackCloseEvent;

    bool isPopupOn = false;    // from the start of its opening to the start of its closing
    bool isOpenClose = false;  // it moves

    bool IsAutoClose = true;   // takes turns with others; else it opens above them
    bool IsExitPopup = false;  // the quit prompt
    bool byPassAnimaiton = false, playOnOffSound = true;
    bool m_setBoundsToZero = false;  // fills the screen
    float offsetTest = .9f;          // how long its movements take
    float BGEndAplhaValuew = .72f;   // of the veil behind it
    Ease CustomEase = Ease::Linear;
    Ref<Group> MyCanvasGroup;
    std::vector<Ref<Image>> BlackBG;  // veils of its own; none: those of the scene
    Ref<Image> BlackBGUsed;
    std::vector<Ref<Object>> PanelObjectsForAnimation;  // pop in one after another
    std::vector<Ref<Object>> SkeletonObjects;           // switched in size with the panel

    void OpenPanelInAnimation() override;
    void ClosePanelOutAnimation() override;
    void RegisterOpenAction(std::function<void()> action) override { actionToCallToOpen = std::move(action); }

    void onWake() override;
    void onEnable() override;
    void onDestroy() override;

private:
    void settle();
    void open();
    void close();
    void closed();
    void takeActions();
    void tellClosed();
    void sceneEnds();
    void popInside();
    void bringToFront();
    void takeVeil();
    bool othersNeedVeil() const;
    void fadeVeil();
    void dropVeil();

    bool wanted_ = false;                              // on the screen, by the last request
    bool shown_ = false;                               // it is there, maybe moving
    bool awaited_ = false;                             // its CloseAction: from OpenPanel to ClosePanel
    std::vector<std::function<void()>> closeActions_;  // of closings that were asked for
    std::function<void()> actionToCallToOpen;
    Tween fade_, bounce_;
};

/// Goes on a panel's close button, and on any "No, thanks": does what the back key does.
class PopupCloseButton : public Button {
    COMPONENT_FROM(PopupCloseButton, Button)
    void tapped() override;
};

}  // namespace vantorel
