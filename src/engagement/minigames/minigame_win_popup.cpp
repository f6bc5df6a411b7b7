/*
 * Fills the reward row from the mini-game's data, then opens the popup and plays the sound of a
 * completed level.
 */
#include "engagement/minigames/minigame_win_popup.h"

#include "progression/progress_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(MinigameWinPopup)

void MinigameWinPopup::show(const MinigameInfoScriptable& info) {
    rewards->show(info.RewardData);
    OpenPanel();
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelCompleteSparks);
}

}  // namespace vantorel
