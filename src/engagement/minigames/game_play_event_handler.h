// Runs the scene of the mini-games: it creates the chosen one, pays a win and shows a loss.
#pragma once
#include <functional>

#include "engagement/minigames/minigame_data.h"
#include "engine/motion/animator.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"

namespace vantorel {

/// The play logic of a mini-game. A component of its template sets itself as thisEvent when it wakes. It reports the
/// end through HandleGameWin or HandleGameLose of the GamePlayEventHandler, which calls it back.
class IGamePlayEvent {
public:
    virtual ~IGamePlayEvent() = default;
    virtual void HandleGameStart() = 0;
    virtual void HandleGameWin() = 0;   // celebrates, and then calls OpenCloseWinPanel
    virtual void HandleGameLose() = 0;  // shows what went wrong, and then calls ShowFailLogoAnimation
    virtual void MinigameStopSoundsTemp() = 0;
    virtual const MinigameInfoScriptable& GetEventWinReward() const = 0;
};

/// Opens the scene with this mini-game. Returns false, and changes nothing, while another scene is loading.
bool loadMinigameScene(int unlockOrder);
/// Reports whenever a rewarded ad becomes ready or is used up, for as long as the host's routines run.
Routine followAdReadiness(const Mortal& host, std::function<void(bool ready)>);

class GamePlayEventHandler : public Component {
    COMPONENT(GamePlayEventHandler, miniGameHolder, BlackImage, FailLogo, FailLogoAnimation, CloseBtn)
    ACTIONS(ClickedOnCloseBtn)

    static inline Ref<GamePlayEventHandler> instance;
    static inline Ref<IGamePlayEvent> thisEvent;

    Ref<Object> miniGameHolder, FailLogo, CloseBtn;
    Ref<Image> BlackImage;
    Ref<Animator> FailLogoAnimation;

    int currentMinigameNumber = 0;
    MinigameInfoScriptable minigameInfo;
    MiniGameData miniGameData;

    /// Creates and starts the stored mini-game. Returns to the map when that is missing or broken.
    void StartEventHandlerProcess();
    void HandleGameStart();
    void HandleGameWin(Object& flyFrom);  // pays once in each scene, and not after a retry
    void HandleGameLose();
    static void SetCameraBounds();

    void OpenCloseWinPanel();
    void ShowBlackBG();
    void ShowFailLogoAnimation();  // once in each scene
    void AfterFailStamp();

    bool TryAgain();  // loads the board anew; returns false while a scene is loading
    void ClickedOnCloseBtn();

    void onWake() override;
    void onStart() override { StartEventHandlerProcess(); }

private:
    bool createMinigame();

    bool isFailLogoAnim = false, canPay_ = true;
};

}  // namespace vantorel
