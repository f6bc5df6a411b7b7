/*
 * Runs one mini-game from the choice to the return to the map. loadMinigameScene stores the
 * number; the new scene's onStart reads it back and creates the template, whose component sets
 * thisEvent. From then on control goes back and forth: the game reports its end here, the handler
 * pays a win, hides the retry and calls the game, and the game calls back for the win popup or the
 * fail stamp. After the stamp comes the view for trying again.
 */
#include "engagement/minigames/game_play_event_handler.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/services/rewarded_ad.h"
#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engagement/minigames/minigame_keys.h"
#include "engagement/minigames/minigame_panel_controller.h"
#include "engagement/minigames/minigame_play_popup_controller.h"
#include "engagement/minigames/minigame_win_popup.h"
#include "engine/loading/scenes.h"
#include "progression/progress_sounds.h"
#include "rewards/claim.h"
#include "ui/effects/camera_bound_setter.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(GamePlayEventHandler)

namespace {
constexpr float CameraDelay = .2f, VeilAlpha = .7f, VeilSeconds = 1, StampStaysSeconds = 1.5f;
}

bool loadMinigameScene(int unlockOrder) {
    Sceneloader& loader = *Sceneloader::instance;
    // A living handler means that the call comes from a running mini-game, as in a retry;
    // otherwise it comes from the map.
    loader.SetCurrentAndTargetScenes(
        GamePlayEventHandler::instance ? Sceneloader::MinigameScene : Sceneloader::LevelScene,
        Sceneloader::MinigameScene);
    if (!loader.LoadMinigame()) return false;
    // Stored only once the loader has accepted, so a refused call leaves the number of the running
    // game as it was.
    SPrefs::SetInt(MinigameKeys::CurrentMinigameNumber, unlockOrder);
    state<MinigameDataHelper>().SetLastPlayedMinigame(unlockOrder);
    return true;
}

Routine followAdReadiness(const Mortal&, std::function<void(bool)> report) {
    while (true) {
        co_await untilRewardedAdIsReady();
        report(true);
        co_await until([] { return !GameUtilities::IsRewardedVideoAdReady(); });
        report(false);
        // An ad that loads behind the one on screen is reported only after the screen is free
        // again.
        co_await until([] { return !service<AdsService>().IsShowingAds(); });
    }
}

void GamePlayEventHandler::onWake() {
    instance = this;
    state<PopupEvents>().backOnScreen.listen(*this, [this] {
        if (CloseBtn->active()) ClickedOnCloseBtn();
    });
}

void GamePlayEventHandler::StartEventHandlerProcess() {
    if (!createMinigame()) {
        run(*this, [this]() -> Routine {
            // Waits for the running scene change to end, as leaving means another load, and then
            // gives the toast 1.5 seconds to be read.
            co_await until([] { return Sceneloader::instance && !Sceneloader::instance->isSceneLoading; });
            ToastMessageController::ShowToastMessage("That didn't work. Please try again!");
            co_await seconds(1.5);
            ClickedOnCloseBtn();
        });
        return;
    }
    MinigamePanelController::instace->SetData(minigameInfo);
    after(*this, CameraDelay, SetCameraBounds);
    CloseBtn->setActive(true);
    HandleGameStart();
}

bool GamePlayEventHandler::createMinigame() {
    currentMinigameNumber = SPrefs::GetInt(MinigameKeys::CurrentMinigameNumber);
    guard("creating a mini-game", [this] {
        const auto info = state<MinigameDataHelper>().GetMinigameInfoByUnlockOrder(currentMinigameNumber);
        const auto data = state<MinigameDataHelper>().LoadMinigamePrefab(currentMinigameNumber);
        if (!info || !data) return;
        minigameInfo = *info;
        miniGameData = *data;
        create(miniGameData.miniGamePrefab, *miniGameHolder);
    });
    // Success means that the created template has set thisEvent. A missing info or prefab returns
    // before anything is created.
    return bool(thisEvent);
}

void GamePlayEventHandler::SetCameraBounds() {
    if (CameraBoundSetter::Instance) CameraBoundSetter::Instance->SetCameraBounds();
}

void GamePlayEventHandler::HandleGameStart() { thisEvent->HandleGameStart(); }

void GamePlayEventHandler::HandleGameWin(Object& flyFrom) {
    // The flag falls before the claim, so a second report of the same win pays nothing. The reward
    // is paid before the game celebrates, so it doesn't depend on the celebration's end.
    if (!std::exchange(canPay_, false)) return;
    claim({.header = MinigamePlayPopupController::headerPlayString, .flyFrom = &flyFrom},
          thisEvent->GetEventWinReward().RewardData, NoMark);
    thisEvent->HandleGameWin();
    // With the button hidden, the backOnScreen listener does nothing either.
    CloseBtn->setActive(false);
    MinigamePanelController::instace->hideRetry();
}

void GamePlayEventHandler::HandleGameLose() {
    thisEvent->HandleGameLose();
    MinigamePanelController::instace->hideRetry();
}

void GamePlayEventHandler::OpenCloseWinPanel() {
    ShowBlackBG();
    getPopup<MinigameWinPopup>().show(thisEvent->GetEventWinReward());
}

void GamePlayEventHandler::ShowBlackBG() {
    BlackImage->touchable = true;
    fadeTo(*BlackImage, VeilAlpha, VeilSeconds);
}

void GamePlayEventHandler::ShowFailLogoAnimation() {
    if (std::exchange(isFailLogoAnim, true)) return;
    CloseBtn->setActive(false);
    FailLogo->setActive(true);
    FailLogoAnimation->play("Stamp");
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelFail);
    ShowBlackBG();
    // A stamp of 1 second brings the popup after 1 + 1.5 = 2.5 seconds.
    after(*this, FailLogoAnimation->length("Stamp") + StampStaysSeconds, [this] { AfterFailStamp(); });
}

void GamePlayEventHandler::AfterFailStamp() {
    MinigamePlayPopupController::instance->OpenPanel(minigameInfo, MinigamePlayPopupStatus::TryAgainView);
    FailLogo->setActive(false);
}

bool GamePlayEventHandler::TryAgain() {
    if (!loadMinigameScene(currentMinigameNumber)) return false;
    canPay_ = false;  // the board runs on until the loading screen covers it
    thisEvent->MinigameStopSoundsTemp();
    return true;
}

void GamePlayEventHandler::ClickedOnCloseBtn() {
    // thisEvent is null when the creation has failed, and this is then the way out.
    if (thisEvent) thisEvent->MinigameStopSoundsTemp();
    Sceneloader::instance->SetCurrentAndTargetScenes(Sceneloader::MinigameScene, Sceneloader::LevelScene);
    Sceneloader::instance->LoadLevelScene();
}

}  // namespace vantorel
