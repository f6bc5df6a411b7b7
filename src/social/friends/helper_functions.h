// Suggests players to befriend.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

struct HelperFunctions {
    /// Returns up to MaxUsers loaded players in random order: no friends, nobody with an open request, and none of
    /// `joinedUsers`. It returns nobody while 100 players or fewer are loaded.
    static std::vector<std::string> GetNearerUsers(int MaxUsers, const std::vector<std::string>& joinedUsers = {});
    /// Also true for an open request, and for a friend of the social network.
    static bool IsFriendWithUser(const std::string& userID);
    /// Returns the loaded players who are friends on the social network.
    static std::vector<Player> getFacebookFriends();
};

}  // namespace vantorel
