/*
 * Opens and closes the quit prompt together with the panel of more apps, and shows the time to the
 * next play time reward when the PlayTimeReminder service returns one.
 */
#include "ui/popups/exit_game_controller.h"

#include "core/service.h"
#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(ExitGameController)

void ExitGameController::OpenPopup() {
    auto seconds = service<PlayTimeReminder>().GetNextRewardTimeInSeconds();
    if (PlayTimeRewardInfoBox) PlayTimeRewardInfoBox->setActive(seconds.has_value());
    // Up to 60 the text gives seconds, and above that whole minutes, rounded down: 150 becomes 2
    // minutes.
    if (playtimeText && seconds)
        playtimeText->text = *seconds <= 60 ? GetLocalizedString("{0} Seconds", *seconds)
                                            : GetLocalizedString("{0} Minutes", *seconds / 60);
    PopOpenCloseAnimInstance->IsExitPopup = true;
    PopOpenCloseAnimInstance->IsAutoClose = false;
    PopOpenCloseAnimInstance->OpenPanel();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
}

void ExitGameController::CloseExitPanel() {
    // Guarded so that a failure in the side panel doesn't keep the prompt open.
    guard("the panel beside the quit prompt", [] { service<MoreAppsPanel>().CloseMoreAppsPanel(); });
    PopOpenCloseAnimInstance->ClosePanel();
}

void ExitGameController::ExitGameNow() { game().quit(); }

bool ExitGameController::IsPanelActive() const { return PopOpenCloseAnimInstance->isPopupOn; }

}  // namespace vantorel
