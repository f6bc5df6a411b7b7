// The base of all popups: it opens and closes them, with an animation and a veil behind them.
//
//     co_await openPopup<GiftPopup>().untilClosed();  // see get_popup.h
//
// OpenPanel and ClosePanel may be called at any time. During an animation the last call wins, and it takes effect when
// the animation has ended. docs/interface.md shows how to write a popup.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/ease.h"
#include "engine/motion/tween.h"
#include "engine/scene/action.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"
#include "ui/popups/common_pop_up_opener.h"

namespace vantorel {

/// Moves a popup between its two parents: one for the popups on the screen, one for all others. Parents that the file
/// doesn't set come from the scene's OpenPopupContainer.
class PopupOpenCloseManager : public Component {
    COMPONENT(PopupOpenCloseManager, popupParent, UnsusedParentTransform, MyPanel)

    Ref<Object> popupParent, UnsusedParentTransform;
    Ref<Object> MyPanel;  // the component's own object unless it is set

    Object* PopupParent();
    void ParentToCanvas(Object&);
    void RemoveParent(Object&);
    void TurnOnPanel() { ParentToCanvas(*MyPanel); }
    void TurnOffPanel() { RemoveParent(*MyPanel); }
};

/// A closed popup is switched off, which ends its routines. A popup that another one covers is only hidden: it is
/// still open, and its routines go on.
class PopOpenCloseAnim : public PopupOpenCloseManager, public ICommonPopUp {
    COMPONENT_FROM(PopOpenCloseAnim, PopupOpenCloseManager, MyCanvasGroup, BlackBG, PanelObjectsForAnimation,
                   CustomEase, SkeletonObjects, byPassAnimaiton, BGEndAplhaValuew, playOnOffSound, offsetTest,
                   IsAutoClose, m_setBoundsToZero, IsExitPopup, BackCloseEvent)
    ACTIONS(OpenPanel, ClosePanel, Back)

    void OpenPanel();
    /// Also shows a popup that others have covered, and closing it then leads back to them. Returns false when it was
    /// open already. Then onOpening isn't called, so the caller fills it if it has to show something else.
    bool openInFront();
    /// Counts how often any popup was to open or to come to the front.
    static int openedPopups();
    void ClosePanel();
    void Back();  // runs BackCloseEvent, or else closes; the back key and the close button call it

    /// True from OpenPanel until `closed` is raised, also while the popup is covered or waits for its turn.
    bool isOpen() const { return closings_ < openings_; }
    /// Raised once for each opening, when the popup has left the screen for good. Covering doesn't raise it.
    Signal<> closed;
    /// Waits until the popup has closed or was destroyed. Doesn't wait when the popup isn't open.
    Until untilClosed() const;

    // Each holds one callback, which the next assignment replaces. Prefer `closed` and untilClosed().
    std::function<void()> OpenAction;   // runs once, when the popup has opened
    std::function<void()> CloseAction;  // runs once, just before `closed` is raised
    Action BackCloseEvent;

    bool isPopupOn = false;    // true from the start of the opening animation until it starts to close or gets covered
    bool isOpenClose = false;  // true during the opening and closing animations

    bool IsAutoClose = true;   // true: it covers the popup before it; false: it opens above the others
    bool IsExitPopup = false;  // true for the quit prompt
    bool byPassAnimaiton = false, playOnOffSound = true;
    bool m_setBoundsToZero = false;  // true: it fills the screen
    float offsetTest = .9f;          // scales the duration of the animations
    float BGEndAplhaValuew = .72f;   // the opacity of the veil
    Ease CustomEase = Ease::Linear;
    Ref<Group> MyCanvasGroup;
    std::vector<Ref<Image>> BlackBG;  // its own veils, used before those of the scene
    Ref<Image> BlackBGUsed;
    std::vector<Ref<Object>> PanelObjectsForAnimation;  // these pop in one after another
    std::vector<Ref<Object>> SkeletonObjects;           // these have the scale 0 unless the popup is on the screen

    void OpenPanelInAnimation() final;
    void ClosePanelOutAnimation() final;
    void RegisterOpenAction(std::function<void()> action) final { actionToCallToOpen = std::move(action); }

    // Subclasses override the hooks below instead.
    void onWake() final;
    void onEnable() final;
    void onDisable() final;
    void onDestroy() final;

protected:
    // The hooks, in the order of their calls. They are empty, so an override never calls its base.
    virtual void onCreated() {}    // once, after the popup was built
    virtual void onOpening() {}    // once for each opening, before it is drawn: fill it and start routines here
    virtual void onShown() {}      // after onOpening, and whenever it comes back from being covered
    virtual void onOpened() {}     // once for each opening, when the animation has ended
    virtual void onHidden() {}     // once for each onShown: it was covered, or has closed
    virtual void onClosed() {}     // once for each onOpening
    virtual void onDestroyed() {}  // once

private:
    enum class Stage { Closed, Opening, Opened };  // which of onClosed, onOpening and onOpened was called last

    void request(bool othersStay);
    void noteOpenRequest();
    void noteCloseRequest();
    void settle();
    void open();
    Routine animateInWhenPrepared();
    void animateIn();
    void beginOpening();
    void finishOpening();
    void close();
    void leaveScreen();
    void switchOffAndReportClosed();
    void reportClosed();
    void setShownHook(bool);
    void callHook(void (PopOpenCloseAnim::*)());
    void sceneEnds();
    void popInside();
    void bringToFront();
    void keepNewerInFront();
    void takeVeil();
    bool othersNeedVeil() const;
    void fadeVeil();
    void dropVeil();

    bool wanted_ = false;   // the last request wants it on the screen
    bool shown_ = false;    // it is on the screen, maybe animating
    bool covered_ = false;  // it is hidden, but switched on
    bool awaited_ = false;  // true from OpenPanel to ClosePanel
    bool shownHookCalled_ = false;
    Stage stage_ = Stage::Closed;
    int openings_ = 0, closeRequests_ = 0, closings_ = 0;  // each opening passes through these counts in turn
    int place_ = 0;                                        // in the order in which all popups were last requested
    std::vector<std::function<void()>> closeActions_;      // of the closings that were requested
    std::function<void()> actionToCallToOpen;
    Tween fade_, bounce_;
};

/// A button that does what the back key does: a popup's close button, or "No, thanks".
class PopupCloseButton : public Button {
    COMPONENT_FROM(PopupCloseButton, Button)
    void tapped() override;
};

}  // namespace vantorel
