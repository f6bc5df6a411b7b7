#include "ui/tutorial/idle_hint_for_play_btn.h"

#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

DEFINE_COMPONENT(IdleHintForPlayBtn)

namespace {

/// The upgrade screen counts as a popup, and a new truck's celebration locks the input.
bool isMapBusy() {
    return OpenPopupContainer::IsActiveAnyPopup() || state<Input>().locks.held() || Sceneloader::isScreenShown();
}

}  // namespace

void IdleHintForPlayBtn::onUpdate(float seconds) {
    ResetTimeOnClicks();
    if (!isMapBusy())
        IncreaseTime(seconds);
    else if (tutorial->isPlaying())
        tutorial->OnSkip();  // a popup has opened without a tap, for example by the back key
}

void IdleHintForPlayBtn::ResetTimeOnClicks() {
    if (state<Input>().touches().empty()) return;
    isTutorialStarted = false;
    currentTime = timeAfterHintShow;
}

void IdleHintForPlayBtn::IncreaseTime(float seconds) {
    TutorialManager& manager = *TutorialManager::instance;
    if (isTutorialStarted || manager.IsTutorialAvailable()) return;
    currentTime -= seconds;
    if (currentTime > 0) return;
    currentTime = timeAfterHintShow;
    isTutorialStarted = true;
    if (manager.AddEventsTutorial(*tutorial)) manager.StartTutorial();
}

}  // namespace vantorel
