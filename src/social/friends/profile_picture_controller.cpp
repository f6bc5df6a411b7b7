/*
 * Draws a player's avatar, frame and photo, and turns a tap into opening that player's profile.
 * SetData keeps the player in userDetail, which redraws, photo links and taps then use. The
 * profile is reached through the ProfileOpener state, so this code needn't know the popup. If data
 * is missing at a tap, LoadData fetches it behind a spinner and then tries to open the profile.
 */
#include "social/friends/profile_picture_controller.h"

#include "accounts/identity/identity.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/session/static_game_variables.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/photo_links.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/teams/loader_controller.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(ProfilePictureController)

namespace {

// Neither the player, nor a member of the same team, nor a friend. SetData passes the result on to
// the photo's loader.
bool isStranger(const LBUserDetail& player) {
    return !CurrentUser::isMe(player.ID) && !AllUsers::CheckIsCurrentTeamID(player.TeamID) &&
           !state<GameFriendsManager>().IsUserFriend(player.ID);
}

}  // namespace

void ProfilePictureController::onEnable() {
    // Leaving before listening keeps a portrait that is enabled again and again from being
    // subscribed more than once.
    GameDelegates::onUserProfileChange().leave(*this);
    GameDelegates::onUserProfileChange().listen(*this, [this] { SetData(userDetail); });
    SetData(userDetail);
}

// The image parts are optional, so a template may leave out the frame or the photo. The avatar is
// set even when a photo will cover it.
void ProfilePictureController::SetData(const Player& player) {
    if (!player) return;
    userDetail = player;
    const TeamModuleScriptable& pictures = socialScreens();
    if (AvtarImgSprite) AvtarImgSprite->picture = pictures.wrap(pictures.AvtarSpritePicList, player->AvtarPic);
    if (FrameImg)
        FrameImg->picture = player->IsPurchasedCookPass ? pictures.GoldenFrame
                                                        : pictures.wrap(pictures.AvtarFrameList, player->AvtarFrame);
    if (!newProfile) return;
    // Avatar 0 stands for the photo, and any other number for a drawn picture. IsMineFixed shows
    // the photo whatever the number is.
    const bool showsPhoto = IsMineFixed || player->AvtarPic == 0;
    newProfile->object().setActive(showsPhoto);
    if (showsPhoto) newProfile->LoadImageUsingTask(GetProfilePicLink(), !isMine && !IsMineFixed && isStranger(*player));
}

std::string ProfilePictureController::GetProfilePicLink() const {
    const LBUserDetail& me = *CurrentUser::User();
    const bool showsSocialPhoto =
        StaticGameVariables::CheckIsLoggedInId(SignInPlatform::Facebook) && me.IsSelectFBPhoto;
    const std::string& mine = showsSocialPhoto ? me.FBProfilePicUrl : me.GoogleProfileUrl;
    // IsMineFixed is tested before isMine, so with both set and avatar 3 chosen the link is still
    // returned. With isMine alone, avatar 3 gives an empty link.
    if (IsMineFixed) return CurrentUser::IsCurrentUserLoaded() ? mine : "";
    if (isMine) return me.AvtarPic == 0 ? mine : "";
    return userDetail ? ProfilePictureLinkProvider::GetProfilePictureLink(userDetail->ID) : "";
}

void ProfilePictureController::OnButtonClick() {
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    if (!Identity::isSignedIn()) return;
    // Without a player to show, or before the current user is loaded, the tap starts the loading,
    // which opens the profile itself if it can.
    if (!userDetail || !CurrentUser::IsCurrentUserLoaded()) {
        LoadData();
        return;
    }
    // The player's own portrait opens the current record instead of the copy kept here. Anybody
    // else must be in the loaded lists; otherwise the tap does nothing.
    if (userDetail->ID == Identity::saveId() || userDetail->ID == state<StaticGameVariables>().GuestID)
        openProfile(CurrentUser::User());
    else if (state<APIHandler>().hasFirstLists && AllUsers::Users().has(userDetail->ID))
        openProfile(userDetail);
}

Routine ProfilePictureController::LoadData() {
    auto& spinner = state<LoaderController>();
    spinner.On();
    co_await realSeconds(.5);
    co_await state<APIHandler>().load(true);
    // The general load may not have brought the player's own record, and the fallback below needs
    // it.
    if (!CurrentUser::IsCurrentUserLoaded()) co_await UserManager::CreateOrUpdateCurrentUserDetails(Identity::saveId());
    spinner.On();
    co_await realSeconds(1);
    spinner.Off();
    // A portrait that was never given a player falls back to the player's own profile.
    if (!userDetail) userDetail = CurrentUser::User();
    if (APIHandler::IsLoadedUsersAndTeams() && AllUsers::Users().has(userDetail->ID)) openProfile(userDetail);
}

void ProfilePictureController::openProfile(const Player& player) {
    // The opener takes `opened` first and `closed` second, so CloseCallback goes before
    // OpenCallback. Swapping them would run each at the wrong moment. Until the popup has set the
    // opener, nothing happens.
    if (const auto& open = state<ProfileOpener>().open) open(player, CloseCallback, OpenCallback);
}

}  // namespace vantorel
