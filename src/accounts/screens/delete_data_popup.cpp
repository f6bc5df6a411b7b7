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
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(DeleteUserDataPop)

namespace {

/// Restarts the game at the title. The data is reset in between, when no scene is left that could write it again.
Routine ClearData(const Mortal& host) {
    const Answer<bool> sceneLeft;
    state<Scenes>().loaded.listen(host, [sceneLeft](const std::string&) { sceneLeft.give(true); });
    Sceneloader::instance->LoadFirstScene();
    co_await sceneLeft;
    DebugClass::DebugErrorMessage("ClearData");
    GameDelegates::RaiseOnDeleteUserDataInvoke();
}

/// The cloud has deleted everything. A game that is closed before ClearData must not bring the old save back.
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
    co_await ClearData(lock);
}

}  // namespace

void finishKilledDeletion() {
    if (!SPrefs::HasKey(keyForStore(AccountKeys::SaveInDeletion))) return;
    FirebaseCommonInitilizer::AddFirebaseInitAction(lastingHost(), [] {
        const std::string key = keyForStore(AccountKeys::SaveInDeletion), saveId = SPrefs::GetString(key);
        if (saveId != Identity::saveId()) return SPrefs::DeleteKey(key);  // the player has signed in or out since
        documents()->get(lastingHost(), saveMappings() / saveId, [key, saveId](const Reply& reply, const auto&) {
            // Either the save still exists, and the player may ask again, or the server has ended the sign-in.
            if (reply || saveId != Identity::saveId()) return SPrefs::DeleteKey(key);
            if (reply.error != Reply::Error::Denied) return;
            forgetPlayer();
            run(lastingHost(), []() -> Routine {
                const Mortal listener;
                co_await until([] { return bool(Sceneloader::instance); });
                co_await ClearData(listener);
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
