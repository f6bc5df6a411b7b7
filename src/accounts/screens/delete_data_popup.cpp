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

constexpr double RetryPause = 5;  // real seconds

/// The routine that asks whether an interrupted deletion has happened.
struct DeletionCheck {
    Routine asking;
};

std::string markKey() { return keyForStore(AccountKeys::SaveInDeletion); }

/// The cloud has deleted everything. Restarts the game at the title as a new player's.
Routine startAnew(std::string deletedSave) {
    // A game that is closed before the reset must not bring the old save back.
    state<SignInFlow>().forgetPerson(deletedSave);
    state<SignInFlow>().forgetSave();
    MyDB::deleteDataAtNextStart();
    co_await until([] {  // the answer may have come in the middle of a level
        const auto& loader = Sceneloader::instance;
        return loader && !loader->isScreenShown() && !loader->isInLevel();
    });

    const Mortal lock;  // its holds end with the routine
    state<Input>().locks.take(lock);
    OpenPopupContainer::backKeyLocks().take(lock);
    SignInOutToastMessage::ShowMessage(translatable("Data Deleted...!"));
    co_await realSeconds(1);
    SignInOutToastMessage::close();
    co_await realSeconds(.2);

    // In between, no scene is left that could write the data again.
    const Answer<bool> sceneLeft;
    state<Scenes>().loaded.listen(lock, [sceneLeft](const std::string&) { sceneLeft.give(true); });
    Sceneloader::instance->LoadFirstScene();
    co_await sceneLeft;
    DebugClass::DebugErrorMessage("ClearData");
    GameDelegates::RaiseOnDeleteUserDataInvoke();
}

/// Asks until the cloud says whether it has deleted the save. Meanwhile the player can go on, but gets no new save id.
Routine checkDeletion(std::string saveId) {
    while (true) {
        co_await until([] { return documents() && !InternetConnection::isStoreOff(); });
        if (Identity::isSignedIn() && Identity::saveId() != saveId) break;  // in an earlier version
        const Reply mapping = (co_await documents()->get(saveMappings() / saveId)).reply;
        if (mapping) break;  // the save still exists, and the player may ask again
        if (mapping.error == Reply::Error::Denied) {
            // The server also denies a save whose sign-in it has forgotten. But anybody may read the player's record,
            // which goes in the same commit as the mapping.
            const auto [reply, record] = co_await documents()->get(FirebaseDocumentPaths::GetLBUserData(saveId));
            if (record.exists()) break;
            if (reply) {
                co_await startAnew(saveId);
                co_return;
            }
        }
        co_await realSeconds(RetryPause);
    }
    SPrefs::DeleteKey(markKey());
}

Routine deleteEverything(Ref<DeleteUserDataPop> popup) {
    const Mortal lock;  // its holds end with the routine
    state<Input>().locks.take(lock);
    OpenPopupContainer::backKeyLocks().take(lock);
    SignInOutToastMessage::ShowMessage(translatable("Please wait"));

    const std::string saveId = Identity::saveId();
    const Answer<bool> deleted;
    state<LoginServerReadWriteController>().DeleteMyDataCall([deleted](bool done) { deleted.give(done); });
    if (!co_await deleted) {
        SignInOutToastMessage::close();
        ToastMessageController::ShowToastMessage("Your data could not be deleted. Please try again.");
        finishInterruptedDeletion();  // perhaps only the answer was lost
        co_return;
    }
    if (popup) popup->ClosePanel();
    co_await startAnew(saveId);
}

}  // namespace

void finishInterruptedDeletion() {
    if (!SPrefs::HasKey(markKey())) return;
    state<DeletionCheck>().asking =
        run(lastingHost(), [saveId = SPrefs::GetString(markKey())] { return checkDeletion(saveId); });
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
    // checkDeletion still needs the record, which another deletion would delete first.
    if (SPrefs::HasKey(markKey())) return ToastMessageController::ShowToastMessage("Please wait!");
    run(lastingHost(), [popup = Ref(this)] { return deleteEverything(popup); });
}

}  // namespace vantorel
