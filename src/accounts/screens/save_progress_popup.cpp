/*
 * Keeps the popup's header and texts in step with the sign-in state, and closes the popup when the
 * log-out message appears.
 */
#include "accounts/screens/save_progress_popup.h"

#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_toast.h"
#include "core/game_delegates.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SaveProgressPopupController)

void SaveProgressPopupController::onCreated() {
    GameDelegates::onUpdateLogInStatus().listen(*this, [this] {
        savedMark->setActive(false);  // the player may have another save now
        SetHeader();
    });
    SignInOutToastMessage::logOutShown().listen(*this, [this] { ClosePopup(); });
}

void SaveProgressPopupController::OpenPopup(bool justSaved) {
    // It is set at each opening, so a mark from an earlier sync can't remain.
    savedMark->setActive(justSaved);
    OpenPanel();
}

// Runs at each opening and after each change of the sign-in state. Exactly one of the two texts is
// active afterwards.
void SaveProgressPopupController::SetHeader() {
    const bool signedIn = Identity::isSignedIn();
    HeaderText->SetLocalizationTextKey(signedIn ? translatable("Sign Out") : translatable("Save Progress"));
    SaveProgressQuoteText->setActive(!signedIn);
    signedInText->setActive(signedIn);
}

}  // namespace vantorel
