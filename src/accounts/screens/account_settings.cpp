/*
 * Shows the player's sign-in state and save id in the settings, and answers the buttons beside
 * them. The labels are rebuilt when the component is enabled and when the sign-in state or the
 * language changes. A tap on "Save Progress" that isn't ignored opens the save-progress popup at
 * once, or starts a sync that waits for the cloud first. The sync runs apart from this component,
 * so it can finish after the player has left the scene, and then leaves the screen alone.
 */
#include "accounts/screens/account_settings.h"

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "accounts/screens/delete_data_popup.h"
#include "accounts/screens/other_device_popup.h"
#include "accounts/screens/save_progress_popup.h"
#include "ads_analytics/ads/ads_master.h"
#include "connection/cloud.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "core/services/sharing.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(AccountSettings)

namespace {

// It lives in state<>, outside the component, so that sync can still fill it in when the component
// is gone.
struct GuestSync {
    std::string saveId;  // the guest's save that the button has synced in this run
};

void openSaveProgress(bool justSaved) {
    if (SaveProgressPopupController::instance) SaveProgressPopupController::instance->OpenPopup(justSaved);
}

void reportFailedSync() {
    const auto* otherDevice = builtPopup<MultipleSessonPoupController>();
    if (otherDevice && otherDevice->isOpen()) return;  // it gives the reason
    ToastMessageController::ShowToastMessage("Someting went wrong, Please Reopen the game!");
}

}  // namespace

void AccountSettings::onWake() {
    GameDelegates::onUpdateLogInStatus().listen(*this, [this] { SetUniqueId(); });
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { SetUniqueId(); });
}

void AccountSettings::onEnable() {
    SetUniqueId();
    state<FirebaseCommonInitilizer>().InitializeFirebaseAgain();  // a game that started offline hasn't connected yet
}

void AccountSettings::SetUniqueId() {
    const bool signedIn = Identity::isSignedIn();
    const std::string id = Identity::saveId();
    status->text = signedIn ? GetLocalizedString("You are signed in") : GetLocalizedString("Playing as a guest");
    UniqueIdText->text = GetLocalizedString("USER ID: ", id.empty() ? "  ---   " : id);
}

void AccountSettings::OnCopyButtonCLick() {
    if (!Identity::isSignedIn()) return ToastMessageController::ShowToastMessage("Please Log-In");
    GameUtilities::CopyToClipboard(Identity::saveId());
    ToastMessageController::ShowToastMessage("User ID copied");
}

void AccountSettings::InviteClick() { service<Sharing>().InviteFriendsThroughNativeShare(); }

// The test is for a save id and not for a sign-in, so a guest who has a save can delete it too.
void AccountSettings::DeleteBtnClick() {
    if (Identity::saveId().empty())
        ToastMessageController::ShowToastMessage("Please Login");
    else if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check your Internet Connection");
    else if (DeleteUserDataPop::instance)
        DeleteUserDataPop::instance->OpenPopup();
}

void AccountSettings::SaveProgressClick() {
    const double now = gameClock().realTime;
    if (now < NextTapTime) return;
    // A tap at 10.0 blocks further taps until 11.0, or until 12.0 if it starts a sync. When that
    // sync ends, at 11.5 for example, the block moves to 12.5.
    NextTapTime = now + 1;
    if (InternetConnection::promptIfStoreIsOff()) return;
    const std::string id = Identity::saveId();
    // A guest without a save id, or whose save is already synced in this run, gets the popup
    // without the saved mark. A signed-in player goes on to a sync.
    if (!Identity::isSignedIn() && (id.empty() || id == state<GuestSync>().saveId)) return openSaveProgress(false);
    NextTapTime = now + 2;
    run(lastingHost(), [rows = Ref(this)] { return sync(rows); });
}

Routine AccountSettings::sync(Ref<AccountSettings> rows) {
    // These three are read before the wait, because the sync can merge progress and the player may
    // sign in meanwhile. The comparison at the end needs the old level.
    const bool isGuest = !Identity::isSignedIn();
    const std::string id = Identity::saveId();
    const int level = highestLevelUnlocked();
    if (AdsMaster::instance) AdsMaster::instance->OnAdLoadingScreen(AdsMaster::Loading);
    const Answer<bool> answer;
    state<LoginServerReadWriteController>().DoFullSyncWriteAll([answer](bool saved) { answer.give(saved); });
    const bool saved = co_await answer;

    // This comes before the check of `rows`, so the guest's sync is remembered even if the scene
    // has changed.
    if (saved && isGuest) state<GuestSync>().saveId = id;
    if (!rows) co_return;  // the player has left the scene
    rows->NextTapTime = gameClock().realTime + 1;
    if (!saved) reportFailedSync();
    // Even a sync that fails to write may have merged progress that the map doesn't show.
    if (highestLevelUnlocked() != level && !(isGuest && OpenPopupContainer::instance->isMainScene))
        Sceneloader::instance->LoadFirstScene();
    else if (saved)
        openSaveProgress(true);
}

}  // namespace vantorel
