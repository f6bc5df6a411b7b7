/*
 * Shows the player's own name and picture and leads to the profile editor. Four game events
 * trigger the same full redraw, so whoever changes the profile has to raise one of them. The
 * picture comes from the loaded document if there is one, and otherwise from a player put together
 * from the save.
 */
#include "social/profiles/settings_profile.h"

#include "accounts/identity/identity.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/profiles/edit_profile_popup.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(SettingsProfile)
DEFINE_COMPONENT(ProfileBtnClickScript)

namespace {

/// The player as the save describes them, for a guest and while the player's document isn't loaded.
Player savedProfile() {
    // A new object for each redraw, so filling it from the save leaves the loaded user untouched.
    auto player = std::make_shared<LBUserDetail>();
    player->ID = Identity::saveId();
    CurrentUserDataManager::GetLocalUpdatedUser(*player);
    return player;
}

}  // namespace

void SettingsProfile::onWake() {
    for (auto* changed : {&GameDelegates::onUpdateLeaderBoardUsers(), &GameDelegates::onUserDataChaged(),
                          &GameDelegates::onUserProfileChange(), &GameDelegates::onUpdateLogInStatus()})
        changed->listen(*this, [this] { UpdateProfile(); });
}

void SettingsProfile::UpdateProfile() {
    // All three must hold. A signed-in player who is offline or still loading is drawn from the
    // save, like a guest.
    const bool isLoaded =
        Identity::isSignedIn() && APIHandler::IsLoadedUsersAndTeams() && !InternetConnection::isStoreOff();
    // The name always comes from the save, so an edit shows before it is published.
    if (EditName) EditName->text = GameUtilities::GetPlayerLoginName(SPrefs::GetString(DBKeys::Login_UserName));
    profilePictureController->SetData(isLoaded ? CurrentUser::User() : savedProfile());
    if (editButton) editButton->setActive(hasPopup<EditProfilePopup>());
}

void SettingsProfile::ProfileEditBtnClick() {
    if (hasPopup<EditProfilePopup>()) EditProfilePopup::open();
}

void ProfileBtnClickScript::OnClick() {
    // This button asks guests to log in, although the editor itself would open for them.
    if (Identity::isSignedIn())
        ProfileEditBtnClick();
    else
        ToastMessageController::ShowToastMessage("Login To Edit Your Profile !");
}

}  // namespace vantorel
