/*
 * Gives clips and buttons separate actions to close a panel, switch it off or freeze an Animator.
 */
#include "ui/effects/animator_events.h"

#include "engine/scene/object.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(AnimPopTurnOffEvent)
DEFINE_COMPONENT(UIAnimOffScript)

void AnimPopTurnOffEvent::closeAnimPop() {
    // Only starts the clip. The object stays active so that the closing motion can be seen.
    PanelPop->play("PanelClose");
    if (!CloseSound.empty()) SoundManager::PlayGameplayAudios(CloseSound);
}

void AnimPopTurnOffEvent::TurnOffObject() { object().setActive(false); }

void UIAnimOffScript::TurnOffAnimator() { TargetAnim->setEnabled(false); }

}  // namespace vantorel
