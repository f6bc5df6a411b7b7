// The way from one scene to another, behind a screen with a tip:
//
//     auto& loader = *Sceneloader::instance;
//     loader.SetCurrentAndTargetScenes(Sceneloader::LevelScene, Sceneloader::GameplayScene);
//     loader.LoadGamePlay();
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"
#include "ui/loading/rising_bar.h"
#include "ui/tips.h"

namespace vantorel {

class Sceneloader : public Component {
    COMPONENT(Sceneloader, LoadingCanvas, bar, TipText, gameplayScene, minigameScene)
    ACTIONS(OnclickTip)

    static inline Ref<Sceneloader> instance;
    enum AllScenes { MainScene = 0, LevelScene = 1, GameplayScene = 2, UpgradeScene = 3, MinigameScene = 4 };

    AllScenes CurrentScene = MainScene, PreviouseScene = MainScene;
    /// Called before each load. Says nothing new while a scene loads, since no other one will come.
    void SetCurrentAndTargetScenes(AllScenes current, AllScenes target);

    /// False, and nothing happens, while another scene loads. When the files of a scene have errors, the player comes
    /// to the map instead; when those of the map have, to the title.
    bool LoadLevelScene();
    bool LoadGamePlay();
    bool LoadMinigame();
    /// Begins the game anew at the title, after whatever loads now.
    void LoadFirstScene();
    bool isSceneLoading = false;
    /// A level's scene had errors: what the level has cost is to be given back.
    static Signal<>& GamePlayRefused();

    /// Covers what changes inside a scene. `done` follows when that has ended and the screen is away again.
    void FakeLoadingScreen(Routine inside, std::function<void()> done);

    /// The truck whose content is downloaded since the last level ended; 0: none. The level scene waits a while for it.
    int autoDownloadTruck = 0;

    /// The loading screen has come or gone.
    static Signal<bool>& ScreenShown();
    static bool IsScreenShown() { return instance && instance->LoadingCanvas->touchable; }
    void ShowScreen(bool);
    void SetTip(const std::string& tip);
    void OnclickTip();  // another one

    Ref<Group> LoadingCanvas;
    Ref<RisingBar> bar;
    Ref<Text> TipText;
    std::string gameplayScene = "gameplay", minigameScene;

    void onWake() override;
    void onPause(bool) override;

private:
    bool isBusy() const { return isSceneLoading || startsAnew_; }
    void begin(TypesForTip);
    Routine change(std::string scene);
    Routine open(std::string scene);
    Routine loadLevelScene();
    Routine backToMap();
    Routine loadGamePlay();
    Routine loadMinigame();
    Routine loadFirstScene();
    Routine coverWhile(Routine inside, std::function<void()> done);
    Routine running_;
    Tween fading_;
    bool startsAnew_ = false;
    bool sendsBack_ = false;  // the player will see another scene than the one asked for, and is told
    TypesForTip currentTipType_ = TypesForTip::MainScreen;
};

// ---- What gets ready behind the loading screen. Later rooms provide it; what isn't there is ready at once.

/// The upgrades, which lie over the map.
class UpgradeScreen {
public:
    virtual ~UpgradeScreen() = default;
    virtual void ChangeToUpgradeScene() {}
    virtual void OnUpgradeSceneLoadComplete() {}
};

class KitchenScreen {
public:
    virtual ~KitchenScreen() = default;
    virtual bool IsTruckCreated() const { return true; }
};

}  // namespace vantorel
