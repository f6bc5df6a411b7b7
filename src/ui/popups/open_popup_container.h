// Tracks a scene's open popups, hides the side buttons behind them and handles the back key.
#pragma once
#include <functional>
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

/// Signals about all popups. Get it with state<PopupEvents>().
struct PopupEvents {
    Signal<bool> anyOpen;              // true when the first popup opens, false when the last has closed
    Signal<bool> sideButtons;          // the side buttons were shown (true) or hidden
    Signal<PopOpenCloseAnim&> opened;  // a popup's opening animation has ended, also after it was covered
    Signal<Ref<Object>> closed;        // a popup has left the screen: it has closed or is covered
    Signal<> backOnScreen;             // the back key was pressed while no popup was open
    Signal<> mainScreenPopupLeft;      // a popup has left the map, which is a good moment for an ad
    Signal<> sceneEnds;                // the scene ends, and its popups with it
};

/// A service that the module levelplay provides, so that the back key can pause a level.
class LevelPause {
public:
    virtual ~LevelPause() = default;
    virtual bool PauseGamePlay() { return false; }  // returns false when the level can't pause now
};

/// A service that the tutorials provide.
class TutorialState {
public:
    virtual ~TutorialState() = default;
    virtual bool IsTutorialRunning() const { return false; }
    virtual bool IsTutorialAvailable() const { return false; }  // true when one is due on this screen
    virtual void StartTutorial() {}
};

/// A service for the panel with the maker's other games, which slides in beside some popups.
class MoreAppsPanel {
public:
    virtual ~MoreAppsPanel() = default;
    virtual void OpenMoreAppsPanel() {}
    virtual void CloseMoreAppsPanel() {}  // does nothing when it is closed
};

/// Each scene with popups has one, in the template ui/popup_layer. The static functions also work without one.
class OpenPopupContainer : public Component {
    COMPONENT(OpenPopupContainer, PopTargetCanvas, popupParent, UnusedParent, SideButtonCanvas, BlackBgList, veil,
              InstAdsIgnorePopups, isMainScene, isLevelScene, isGamePlayScene)

    static inline Ref<OpenPopupContainer> instance;

    static bool IsActiveAnyPopup();  // also true while IsOpenAnyOtherPopup is held
    static int GetOpenPopupCount();
    static Object* GetCurrentToppopUp();  // the quit prompt if it is open, otherwise the oldest open popup
    static bool CheckTutorialIsRunning();
    /// Hold it to make the screen count as busy, as the loading spinner and flying rewards do.
    static Holds& IsOpenAnyOtherPopup();
    /// Hold it to disable the back key, as the loading screen and the clock alert do.
    static Holds& backKeyLocks();

    Ref<Canvas> PopTargetCanvas;
    Ref<Object> popupParent, UnusedParent;
    Ref<Canvas> SideButtonCanvas;         // the map's side buttons; hidden while popups are open
    std::vector<Ref<Image>> BlackBgList;  // the veils behind popups
    Colour veil = Colour::hex(0x3A1420);
    std::vector<Ref<Object>> InstAdsIgnorePopups;  // no ad is shown after these popups
    std::vector<Ref<Object>> QueList;              // the popups on the screen, the newest last
    /// The kind of scene. It follows from the scene's name, or the scene file sets it.
    bool isMainScene = false, isLevelScene = false, isGamePlayScene = false;

    void AddPopup(PopOpenCloseAnim&, bool IsExitPopup);
    void RemovePopup(PopOpenCloseAnim&);
    void AddPopup(OtherPopup&, bool wantToOnLevelPanel);
    void RemovePopup(OtherPopup&);
    void OffCanvasPanel();
    void OnCanvasPanel(bool isForcedFully);
    void ClosePopup();  // handles the back key
    void CheckNull();   // drops destroyed and switched-off popups from QueList
    void ResetBlackBG();
    static void Refresh();  // makes the popups adjust to the banner ad

    void onWake() override;
    void onUpdate(float) override;
    void onDisable() override;

private:
    void remove(Object&);
    void showSideButtons(bool);
    float ctrTimer = 0;  // seconds until the back key works again
};

/// Lets any panel count as an open popup and handle the back key.
class OtherPopup : public Component {
    COMPONENT(OtherPopup, BackCloseEvent)
    ACTIONS(AddThisPopup, RemoveThisPopup)

    /// Returns the OtherPopup beside `panel`, and adds one if there is none. `close` answers the back key unless a file
    /// has set BackCloseEvent.
    static OtherPopup& ensureOn(Component& panel, std::function<void()> close);

    Action BackCloseEvent;
    void AddThisPopup(bool wantToOnLevelPanel);  // true keeps the side buttons and the level map visible
    void RemoveThisPopup();
};

}  // namespace vantorel
