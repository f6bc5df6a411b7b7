// Changes the scene behind a loading screen that shows a tip:
//
//     auto& loader = *Sceneloader::instance;
//     loader.SetCurrentAndTargetScenes(Sceneloader::LevelScene, Sceneloader::GameplayScene);
//     loader.LoadGamePlay();
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/holds.h"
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
    /// Call it before each load. It is ignored while a scene is loading.
    void SetCurrentAndTargetScenes(AllScenes current, AllScenes target);

    /// These return false and do nothing while another scene is loading. If a scene's files have errors, the map opens
    /// instead; if the map's have errors, the title does.
    bool LoadLevelScene();
    bool LoadGamePlay();
    bool LoadMinigame();
    /// Restarts the game at the title, after any load in progress.
    void LoadFirstScene();
    bool isSceneLoading = false;
    bool isInLevel() const;  // a level's scene is open or being loaded
    /// Raised when a level's scene had errors. Listeners refund what the level cost.
    static Signal<>& gamePlayRefused();

    /// Shows the loading screen while `inside` changes the current scene. Calls `done` once the screen is hidden again.
    /// It may also be called while the map is being loaded. The screen then stays until both are done.
    void FakeLoadingScreen(Routine inside, std::function<void()> done);

    /// The truck whose content has been downloading since the last level ended, or 0. The map waits a while for it.
    int autoDownloadTruck = 0;

    static bool isScreenShown() { return instance && instance->LoadingCanvas->touchable; }
    void showScreen(bool);
    void SetTip(const std::string& tip);
    void OnclickTip();  // shows another tip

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
    Holds covers_;  // by each FakeLoadingScreen that isn't done
    bool startsAnew_ = false;
    bool sendsBack_ = false;  // a fallback scene opens, and the player gets a message
    TypesForTip currentTipType_ = TypesForTip::MainScreen;
};

// ---- Services that the loading screen waits for. Later modules provide them; the defaults are ready at once.

/// The upgrade screen, which covers the map.
class UpgradeScreen {
public:
    virtual ~UpgradeScreen() = default;
    virtual void ChangeToUpgradeScene() {}
    virtual void OnUpgradeSceneLoadComplete() {}
};

class KitchenScreen {
public:
    virtual ~KitchenScreen() = default;
    virtual bool isTruckCreated() const { return true; }
};

}  // namespace vantorel
