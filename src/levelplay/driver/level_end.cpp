#include "levelplay/driver/level_end.h"

#include "levelplay/driver/game_controller.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

Answer<bool> LevelEnd::OpenExtraChancePanel(ExtraChanceType) {
    Answer<bool> none;
    none.give(false);
    return none;
}

void LevelEnd::GameCompleted(bool won) {
    SoundManager::PlayGameplayAudios(won ? SoundManager::LevelCompleteSparks : SoundManager::LevelFail);
    auto& result = *DynamicConfirmationPopupController::instance;
    result.CloseAction = [this] { QuitGame(); };
    result.OpenPopup(
        won ? translatable("Level Complete!") : translatable("Level Failed"),
        won ? GetLocalizedString("You have earned {0} coins.", GameController::instance->AchievedTargetValueF())
            : translatable("Try again!"),
        {[] {}});
}

void LevelEnd::QuitGame() {
    auto& loader = *Sceneloader::instance;
    loader.SetCurrentAndTargetScenes(Sceneloader::GameplayScene, Sceneloader::LevelScene);
    loader.LoadLevelScene();
}

void LevelEnd::LevelUnavailable() { QuitGame(); }

}  // namespace vantorel
