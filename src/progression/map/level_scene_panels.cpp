/*
 * Shows an explanation bubble on a tap and hides it again through one shared sequence, so a new
 * tap first finishes the bubble before it.
 */
#include "progression/map/level_scene_panels.h"

#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LevelScenePanels)

void LevelScenePanels::OnClickInfoPop(Ref<Object> InfoPop) {
    constexpr float PopSeconds = .2f, ReadSeconds = 2;
    // This must be read before complete(), which closes an open bubble; otherwise a second tap
    // would find it hidden and reopen it.
    const bool wasShown = InfoPop->active();
    closeAutomatic.complete();  // closes the bubble that is still open
    if (wasShown) return;
    SoundManager::PlayGameplayAudios(SoundManager::SMALL_POPUP_IN);
    InfoPop->setActive(true);
    InfoPop->scale = {};
    closeAutomatic = Sequence(*InfoPop)
                         .append(scaleTo(*InfoPop, 1, PopSeconds).ease(Ease::OutBack))
                         .wait(ReadSeconds)
                         .call([this, InfoPop] { CloseInfoPopUp(InfoPop); })
                         .realTime();
}

void LevelScenePanels::CloseInfoPopUp(Ref<Object> InfoPop) { InfoPop->setActive(false); }

}  // namespace vantorel
