#include "social/data/photo_links.h"

#include <algorithm>
#include <map>
#include <vector>

#include "core/session/static_game_variables.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"

namespace vantorel {
namespace {

/// The photos that other players have shown in this run. Each is a download and stays in memory, so a player who
/// changed the photo all the time would keep the lines of all busy who see it.
class SeenPhotos {
public:
    /// Returns the photo, or the last one that was shown when the player has changed it too often.
    std::string of(const std::string& player, const std::string& photo) {
        constexpr size_t MostOfPlayer = 3;
        if (photo.empty()) return "";
        std::vector<std::string>& seen = photos_[player];
        if (std::ranges::count(seen, photo) > 0) return photo;
        if (seen.size() < MostOfPlayer) seen.push_back(photo);
        return seen.back();
    }

private:
    std::map<std::string, std::vector<std::string>> photos_;  // by player
};

}  // namespace

const std::string& ProfilePictureLinkProvider::chosenPhoto(const LBUserDetail& player) {
    return player.IsSelectFBPhoto ? player.FBProfilePicUrl : player.GoogleProfileUrl;
}

std::string ProfilePictureLinkProvider::GetProfilePictureLink(const std::string& userID) {
    const bool isMe = CurrentUser::IsCurrentUserLoaded() &&
                      (CurrentUser::isMe(userID) || userID == state<StaticGameVariables>().GuestID);
    const Player player = isMe ? CurrentUser::User() : AllUsers::GetUserDetail(userID);
    if (!player || player->AvtarPic != 0) return "";
    return isMe ? chosenPhoto(*player) : state<SeenPhotos>().of(userID, chosenPhoto(*player));
}

}  // namespace vantorel
