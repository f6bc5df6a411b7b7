// A strip of portraits for the friends who have reached a level or a truck of the map. No feature fills it yet.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

class UserDisplayer : public Component {
    COMPONENT(UserDisplayer, usersObjects)

    std::vector<Ref<ProfilePictureController>> usersObjects;  // the first one is the main portrait

    /// Leaves only the main portrait. No portrait can be tapped any more.
    void HideExtraBlocks();

    /// Puts the friends of the social network first. Both groups keep their order.
    static std::vector<Player> SortUsersByFacebookFriends(const std::vector<Player>&);
};

}  // namespace vantorel
