#include "social/data/photo_links.h"

#include "core/session/static_game_variables.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"

namespace vantorel {

const std::string& ProfilePictureLinkProvider::chosenPhoto(const LBUserDetail& player) {
    return player.IsSelectFBPhoto ? player.FBProfilePicUrl : player.GoogleProfileUrl;
}

std::string ProfilePictureLinkProvider::GetProfilePictureLink(const std::string& userID) {
    const bool isMe = CurrentUser::IsCurrentUserLoaded() &&
                      (CurrentUser::isMe(userID) || userID == state<StaticGameVariables>().GuestID);
    const Player player = isMe ? CurrentUser::User() : AllUsers::GetUserDetail(userID);
    return player && player->AvtarPic == 0 ? chosenPhoto(*player) : "";
}

}  // namespace vantorel
