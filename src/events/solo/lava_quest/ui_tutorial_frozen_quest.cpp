/*
 * Plays the tutorial as one routine that walks through its steps. Each step fades in the veil,
 * shows a bubble, waits for the continue button and fades out again. Input is locked during the
 * delay and the fades, and is free while a step waits.
 */
#include "events/solo/lava_quest/ui_tutorial_frozen_quest.h"

#include "engine/motion/tween.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/popups/common_panel_handler.h"
#include "ui/popups/my_input_controller.h"

namespace vantorel {

DEFINE_COMPONENT(UITutorial_FrozenQuest)

namespace {

constexpr float VeilFadeTime = .4f, Darkness = .85f;

void hideMessage() {
    const auto& common = CommonPanelHandler::instance;
    if (common && common->MessageRewardInfoPopup) common->MessageRewardInfoPopup->HidePopUp();
}

}  // namespace

void UITutorial_FrozenQuest::PlayTutorial(float delay) {
    object().setActive(true);
    // A second call starts over, and two routines must not share the veil and the button.
    playing_.stop();
    playing_ = play(delay);
}

/// It was cut short if it is still playing.
void UITutorial_FrozenQuest::onDisable() {
    if (isPlaying()) hideMessage();
}

Routine UITutorial_FrozenQuest::play(float delay) {
    tutorialBGImage->colour.a = 0;
    continueButton->setActive(false);
    {
        const InputLock lock;
        co_await realSeconds(delay);
    }
    for (const FrozenQuestTutorialDataMap& step : frozenQuestTutorialDataMaps) {
        co_await stepIn(step);
        // Cleared after the step has appeared, so that an earlier tap can't skip it.
        canContinue_ = false;
        co_await until([this] { return canContinue_; });
        co_await stepOut();
    }
    // Cleared before the object goes inactive, or onDisable would take this end for an
    // interruption.
    playing_ = {};
    object().setActive(false);
}

Routine UITutorial_FrozenQuest::stepIn(const FrozenQuestTutorialDataMap& step) {
    const InputLock lock;
    tutorialBGImage->holes = step.gameObjectsToHighlight;
    fadeTo(*tutorialBGImage, Darkness, VeilFadeTime).realTime();
    // The bubble comes after .32 of the .4 seconds, while the veil is still darkening.
    co_await realSeconds(VeilFadeTime * .8f);
    showRewardInfo(*step.messagePosition, {.text = step.messageToShow, .isAutoTouchClose = false, .isTimed = false});
    continueButton->setActive(true);
    // The lock lasts one more second, so that a hasty tap doesn't dismiss the message unread.
    co_await realSeconds(1);
}

Routine UITutorial_FrozenQuest::stepOut() {
    const InputLock lock;
    continueButton->setActive(false);
    fadeTo(*tutorialBGImage, 0, VeilFadeTime).realTime();
    hideMessage();
    co_await realSeconds(VeilFadeTime);
}

}  // namespace vantorel
