/*
 * Shows and closes the sign-in toast, and signals when the sign-out message has had its time.
 */
#include "accounts/sign_in/sign_in_toast.h"

#include "engine/scene/game.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SignInOutToastMessage)

void SignInOutToastMessage::ShowMessage(const std::string& message) {
    if (!instance) return;
    instance->MyMessage->SetLocalizationTextKey(message);
    instance->OpenPanel();
}

void SignInOutToastMessage::close() {
    if (auto* toast = builtPopup<SignInOutToastMessage>()) toast->ClosePanel();
}

void SignInOutToastMessage::ShowLogOutToast() {
    ShowMessage(translatable("Log Out Success"));
    // The timer doesn't depend on the toast, so logOutShown is raised even in scenes without one.
    afterReal(lastingHost(), LogOutSeconds, [] {
        close();
        logOutShown().raise();
    });
}

Signal<>& SignInOutToastMessage::logOutShown() {
    // A type of its own gives this signal its own state entry.
    struct Tag : Signal<> {};
    return state<Tag>();
}

}  // namespace vantorel
