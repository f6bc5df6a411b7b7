/*
 * Wires up the account features at boot: the cloud save and its popup first, then sign-in, then
 * the services that other code asks for by interface. Running it also resumes a data deletion that
 * was cut short.
 */
#include "accounts/start.h"

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "accounts/screens/delete_data_popup.h"
#include "accounts/screens/login_popup.h"
#include "accounts/screens/other_device_popup.h"
#include "accounts/share/invite_friends_native_share.h"
#include "accounts/sign_in/start_sign_in.h"
#include "core/game_delegates.h"
#include "core/services/login_prompt.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

struct LoginPopupPrompt : LoginPrompt {
    void OpenPopup() override {
        // Without a popup instance the request is dropped silently.
        if (LoginPopupController::instance) LoginPopupController::instance->OpenPopup();
    }
};

}  // namespace

void startAccounts() {
    auto& cloudSave = state<LoginServerReadWriteController>();
    // Attached before start(), so a claim raised while the cloud save starts still opens the
    // popup.
    cloudSave.claimedByOtherDevice.listen([](const std::string& saveId) {
        if (MultipleSessonPoupController::instance) MultipleSessonPoupController::instance->OpenPopup(saveId);
    });
    cloudSave.start();
    GameDelegates::deleteUserDataInvoke().listen([] { state<Identity>().forgetDevice(); });
    startSignIn();
    finishInterruptedDeletion();
    provide<LoginPrompt>(std::make_unique<LoginPopupPrompt>());
    provide<Sharing>(std::make_unique<InviteFriendsNativeShare>());
}

}  // namespace vantorel
