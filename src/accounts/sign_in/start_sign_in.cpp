/*
 * Connects the sign-in flow, which has no screen, to the popups, the server and the rest of the
 * game at the start. The flow's step signals open and close waiting displays, and a refusal by the
 * server becomes a sign-out. Code that knows only the DeviceAccount interface reaches the flow
 * through GuestAccount. The listeners are attached before flow.start, which can itself set off a
 * sign-in or a request for a guest id.
 */
#include "accounts/sign_in/start_sign_in.h"

#include "accounts/account_keys.h"
#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "accounts/identity/save_ids.h"
#include "accounts/sign_in/browser_sign_in_popup.h"
#include "accounts/sign_in/script_commands.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "accounts/sign_in/sign_in_toast.h"
#include "ads_analytics/ads/ads_master.h"
#include "connection/cloud.h"
#include "core/game_delegates.h"
#include "core/online/server_sign_in.h"
#include "core/service.h"
#include "core/services/boot.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "records/documents/document_paths.h"
#include "ui/language/localization.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

namespace {

using enum SignInPlatform;
using Step = SignInFlow::Step;

const Setting<bool> ForgetSignIn("accounts.forgetSignIn", false,
                                 "Deletes the signed-in save id and the team id three seconds after the start.");

void forgetSignIn() {
    SPrefs::DeleteKey(DBKeys::Login_UserID);
    SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    // Identity must be refreshed before the signal, so that listeners see the state without the
    // deleted keys.
    state<Identity>().refresh();
    GameDelegates::RaiseOnUpdateLogInStatus();
}

class GuestAccount : public DeviceAccount {
public:
    void CheckUniqueID_WithDeivce(std::function<void(const std::string&)> answer) override {
        // The routine owns the callback, since the caller may have returned before the id arrives.
        // Unlike SignInFlow::fetchGuestId, this stores nothing and passes the id on as it is.
        run(lastingHost(), [answer = std::move(answer)]() -> Routine {
            answer(co_await state<FirebaseUniqueIDManager>().CheckUniqueID_WithDeivce());
        });
    }
    /// A player who is signed in syncs the account's save, whatever the guest id is.
    void DoFullSyncOnSignIn(const std::string&) override { state<SignInFlow>().DoFullSyncOnSignIn(Guest); }
    void keepAskingForSaveId() override { state<SignInFlow>().keepAskingForGuestId(); }
};

void showToast(const char* message, bool shown) {
    if (shown)
        SignInOutToastMessage::ShowMessage(message);
    else
        SignInOutToastMessage::close();
}

/// The server knows the device's sign-ins for a limited time, and until the account is deleted on another device. The
/// player goes on as a guest.
void signOutRefused(const std::string& platformName, const std::string& account) {
    const auto platform = enumOf<SignInPlatform>(platformName);
    // Ignores a refusal that no longer matters: an unknown platform name, an account that is no
    // longer the stored one, or a sign-in under way that will replace the keys.
    if (!platform || SPrefs::GetString(platformName) != account || state<SignInFlow>().isSigningIn()) return;
    // Read before signing out, which forgets it.
    const std::string saveId = Identity::saveId();
    state<SignInFlow>().signOut(*platform);
    // Still signed in, for instance when only a linked Facebook profile was refused, so the
    // person's data must stay.
    if (Identity::isSignedIn()) return;
    SignInOutToastMessage::ShowLogOutToast();
    documents()->get(lastingHost(), FirebaseDocumentPaths::GetLBUserData(saveId),
                     [saveId](const Reply& reply, const Document& record) {
                         // Only a successful read that finds no record proves the deletion. A
                         // failed read, or a record that still exists, leaves the personal data in
                         // place.
                         if (reply && !record.exists()) state<SignInFlow>().forgetPerson(saveId);
                     });
}

// Begin and end pass through the same branches, so whatever a step opened is closed again.
// Example: Google shows the loading object while settling and the ad loading screen while syncing.
// Facebook shares the first but has a toast for the second, and Apple has one toast for both. A
// guest's sync takes Google's way.
void showWaiting(SignInPlatform platform, Step step, bool shown) {
    if (platform == Apple) return showToast(translatable("Please wait"), shown);
    if (step == Step::Settling) {
        if (CommonLoadingObject::Instance) CommonLoadingObject::Instance->SetLoading(shown);
        return;
    }
    if (platform == Facebook) return showToast(translatable("Please wait for sometime..."), shown);
    if (!AdsMaster::instance) return;
    if (shown)
        AdsMaster::instance->OnAdLoadingScreen(AdsMaster::Loading);
    else
        AdsMaster::instance->OffAdLoadingScreen();
}

}  // namespace

void startSignIn() {
    auto& flow = state<SignInFlow>();
    flow.onStepBegun.listen([](SignInPlatform platform, Step step) { showWaiting(platform, step, true); });
    flow.onStepEnded.listen([](SignInPlatform platform, Step step) { showWaiting(platform, step, false); });
    flow.onFailed.listen([] { ToastMessageController::ShowToastMessage("Log-In Failed!"); });
    state<ServerSignIn>().onAccountRefused.listen(signOutRefused);
    state<BrowserSignIn>().onBegun.listen([] {
        if (hasPopup<BrowserSignInPopup>()) openPopup<BrowserSignInPopup>();
    });
    state<BrowserSignIn>().onEnded.listen([] {
        // Closes the popup only if it was built, as the browser sign-in can also run where there
        // is none.
        if (auto* popup = builtPopup<BrowserSignInPopup>()) popup->ClosePanel();
    });
    if (ForgetSignIn.get()) afterReal(lastingHost(), 3, forgetSignIn);
    flow.start([](const std::string& saveId, std::function<void()> done) {
        // The result is dropped and `done` is called either way, so the waiting display also ends
        // after a failed sync.
        state<LoginServerReadWriteController>().DoFullSyncReadAllWriteAll(saveId,
                                                                          [done = std::move(done)](bool) { done(); });
    });
    provide<DeviceAccount>(std::make_unique<GuestAccount>());
    addSignInCommands();
}

}  // namespace vantorel
