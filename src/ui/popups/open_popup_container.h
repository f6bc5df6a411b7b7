// What is open in a scene, and what that means for the screen beneath and for the back key.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/base/signal.h"
#include "engine/scene/action.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"

namespace vantorel {

class PopOpenCloseAnim;
class OtherPopup;

/// state<PopupEvents>(): for what must make room for popups, or act on them.
struct PopupEvents {
    Signal<bool> anyOpen;              // the first has opened, or the last has closed: the top bar slides away or back
    Signal<bool> sideButtons;          // shown or hidden: the level map and the bubbles go with them
    Signal<PopOpenCloseAnim&> opened;  // a popup's opening animation has ended, also after it was covered
    Signal<Ref<Object>> closed;        // a popup has left the screen: it has closed or is covered
    Signal<> backOnScreen;             // the back key, with nothing open
    Signal<> mainScreenPopupLeft;      // a moment in which an ad disturbs nobody
    Signal<> sceneEnds;                // with all that is open
};

/// The level that runs. Provided by the play of levels.
class LevelPause {
public:
    virtual ~LevelPause() = default;
    virtual bool PauseGamePlay() { return false; }  // by the back key; false when it can't pause now
};

/// Provided by the tutorials.
class TutorialState {
public:
    virtual ~TutorialState() = default;
    virtual bool IsTutorialRunning() const { return false; }
    virtual bool IsTutorialAvailable() const { return false; }  // one is due on this screen
    virtual void StartTutorial() {}
};

/// The panel with the maker's other games, which slides in beside some popups and provides this.
class MoreAppsPanel {
public:
    virtual ~MoreAppsPanel() = default;
    virtual void OpenMoreAppsPanel() {}
    virtual void CloseMoreAppsPanel() {}  // nothing when it is closed
};

/// Each scene with popups has one, in the template ui/popup_layer. The questions can be asked without one too.
class OpenPopupContainer : public Component {
    COMPONENT(OpenPopupContainer, PopTargetCanvas, popupParent, UnusedParent, SideButtonCanvas, BlackBgList, veil,
              InstAdsIgnorePopups, isMainScene, isLevelScene, isGamePlayScene)

    static inline Ref<OpenPopupContainer> instance;

    static bool IsActiveAnyPopup();  // or anything else that keeps the screen busy
    static int GetOpenPopupCount();
    static Object* GetCurrentToppopUp();  // the first that opened; the quit prompt while it is open
    static bool CheckTutorialIsRunning();
    /// Keeps the screen busy: the loading spinner, a shower of rewards.
    static Holds& IsOpenAnyOtherPopup();
    /// While held, the back key does nothing: the loading screen, the clock alert.
    static Holds& BackKeyLocks();

    Ref<Canvas> PopTargetCanvas;
    Ref<Object> popupParent, UnusedParent;
    Ref<Canvas> SideButtonCanvas;         // of the main screen; away while popups are open
    std::vector<Ref<Image>> BlackBgList;  // the veils behind popups
    Colour veil = Colour::hex(0x3A1420);
    std::vector<Ref<Object>> InstAdsIgnorePopups;  // no ad follows them
    std::vector<Ref<Object>> QueList;              // what is open, the newest last
    /// Where it stands: known by the scene's name, or said in its file.
    bool isMainScene = false, isLevelScene = false, isGamePlayScene = false;

    void AddPopup(PopOpenCloseAnim&, bool IsExitPopup);
    void RemovePopup(PopOpenCloseAnim&);
    void AddPopup(OtherPopup&, bool wantToOnLevelPanel);
    void RemovePopup(OtherPopup&);
    void OffCanvasPanel();
    void OnCanvasPanel(bool isForcedFully);
    void ClosePopup();  // the back key
    void CheckNull();   // forgets what is gone or switched off
    void ResetBlackBG();
    static void Refresh();  // panels make room for the banner

    void onWake() override;
    void onUpdate(float) override;
    void onDisable() override;

private:
    void remove(Object&);
    void showSideButtons(bool);
    float ctrTimer = 0;  // until the back key is heard again
};

/// Lets any panel count as an open popup and answer the back key.
class OtherPopup : public Component {
    COMPONENT(OtherPopup, BackCloseEvent)
    ACTIONS(AddThisPopup, RemoveThisPopup)

    Action BackCloseEvent;
    void AddThisPopup(bool wantToOnLevelPanel);  // true: the side buttons and the level map stay
    void RemoveThisPopup();
};

}  // namespace vantorel
