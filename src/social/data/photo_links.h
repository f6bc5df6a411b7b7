// The address of the photo that a player shows in place of an avatar.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

struct ProfilePictureLinkProvider {
    /// Returns an empty text for a player who shows an avatar or isn't loaded, and an earlier photo of another player
    /// who changes it all the time.
    static std::string GetProfilePictureLink(const std::string& userID);
    /// Returns the photo that the player has chosen, whether it is shown or not.
    static const std::string& chosenPhoto(const LBUserDetail&);
};

}  // namespace vantorel
