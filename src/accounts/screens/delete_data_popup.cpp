#include "accounts/screens/delete_data_popup.h"

#include "accounts/account_keys.h"
#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "accounts/sign_in/sign_in_toast.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "progression/downloads/settings_download_all_truck.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(DeleteUserDataPop)

namespace {

constexpr double LongestGuestIdWait = 5;  // real seconds

/// Restarts the game at the title, and ends in between, when no scene is left that could write the data again.
Routine leaveScene(const Mortal& host) {
    const Answer<bool> sceneLeft;
    state<Scenes>().loaded.listen(host, [sceneLeft](const std::string&) { sceneLeft.give(true); });
    Sceneloader::instance->LoadFirstScene();
    co_await sceneLeft;
    DebugClass::DebugErrorMessage("ClearData");
}

/// The cloud has deleted everything. A game that is closed before the reset must not bring the old save back.
void forgetPlayer() {
    state<SignInFlow>().forgetPerson(Identity::saveId());
    state<SignInFlow>().forgetSave();
    MyDB::deleteDataAtNextStart();
}

Routine deleteEverything(Ref<DeleteUserDataPop> popup) {
    const Mortal lock;  // its holds end with the routine
    state<Input>().locks.take(lock);
    OpenPopupContainer::backKeyLocks().take(lock);
    SignInOutToastMessage::ShowMessage(translatable("Please wait"));

    SPrefs::SetString(keyForStore(AccountKeys::SaveInDeletion), Identity::saveId());
    const Answer<bool> deleted;
    state<LoginServerReadWriteController>().DeleteMyDataCall([deleted](bool done) { deleted.give(done); });
    if (!co_await deleted) {
        SPrefs::DeleteKey(keyForStore(AccountKeys::SaveInDeletion));
        SignInOutToastMessage::close();
        ToastMessageController::ShowToastMessage("Your data could not be deleted. Please try again.");
        co_return;
    }

    forgetPlayer();
    if (popup) popup->ClosePanel();
    SignInOutToastMessage::ShowMessage(translatable("Data Deleted...!"));
    co_await realSeconds(1);
    SignInOutToastMessage::close();
    co_await realSeconds(.2);
    co_await leaveScene(lock);
    GameDelegates::RaiseOnDeleteUserDataInvoke();
}

Routine finishDeletion() {
    MyDB::deleteDataAtNextStart();
    // If the server has ended the sign-in, the game has asked for a guest's save, and perhaps the old progress is in
    // it. Nobody could delete it later, because the device gets another key.
    co_await untilOrAtMost(LongestGuestIdWait, [] { return !Identity::saveId().empty(); });
    const std::string guest = Identity::isSignedIn() ? "" : Identity::saveId();
    forgetPlayer();
    co_await until([] { return bool(Sceneloader::instance); });
    const Mortal listener;
    co_await leaveScene(listener);
    if (!guest.empty()) documents()->remove(saveMappings() / guest);
    GameDelegates::RaiseOnDeleteUserDataInvoke();
}

}  // namespace

void finishKilledDeletion() {
    if (!SPrefs::HasKey(keyForStore(AccountKeys::SaveInDeletion))) return;
    FirebaseCommonInitilizer::AddFirebaseInitAction(lastingHost(), [] {
        const std::string key = keyForStore(AccountKeys::SaveInDeletion), saveId = SPrefs::GetString(key);
        if (saveId != Identity::saveId()) return SPrefs::DeleteKey(key);  // the player has signed in or out since
        documents()->get(lastingHost(), saveMappings() / saveId, [key, saveId](const Reply& reply, const auto&) {
            if (reply) return SPrefs::DeleteKey(key);  // the save still exists, and the player may ask again
            if (reply.error != Reply::Error::Denied) return;
            // The server also denies a save whose sign-in it has forgotten. But anybody may read the player's record,
            // which no deleted save leaves behind.
            documents()->get(lastingHost(), FirebaseDocumentPaths::GetLBUserData(saveId),
                             [key](const Reply& read, const Document& record) {
                                 if (record.exists()) return SPrefs::DeleteKey(key);
                                 if (read) run(lastingHost(), finishDeletion);
                             });
        });
    });
}

void DeleteUserDataPop::OpenPopup() {
    if (SettingsDownloadAllTruck::IsDownloadingAllTruck())
        ToastMessageController::ShowToastMessage("Please wait truck downloading...");
    else
        OpenPanel();
}

void DeleteUserDataPop::DeleteMyData() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    if (Identity::saveId().empty()) return ToastMessageController::ShowToastMessage("Please Login");
    run(lastingHost(), [popup = Ref(this)] { return deleteEverything(popup); });
}

}  // namespace vantorel
