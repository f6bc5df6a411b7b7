/*
 * Filters the players who are already loaded down to those whom the player could still befriend,
 * and matches the ids of the social network to loaded players. GetNearerUsers leaves the
 * exclusions to IsFriendWithUser, which joins the friends, the requests in both directions and the
 * social network's list.
 */
#include "social/friends/helper_functions.h"

#include <algorithm>
#include <cstdlib>

#include "accounts/sign_in/social_login.h"
#include "engine/scene/game.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"

namespace vantorel {

std::vector<std::string> HelperFunctions::GetNearerUsers(int MaxUsers, const std::vector<std::string>& joinedUsers) {
    constexpr size_t Enough = 100;
    std::vector<std::string> ids;
    if (!APIHandler::IsLoadedUsersAndTeams() || AllUsers::Users().size() <= Enough) return ids;
    for (const Player& player : AllUsers::Users().all()) {
        // The first MaxUsers matches in the order of the list are taken, so the shuffle below
        // changes their order and not who is chosen.
        if (int(ids.size()) >= MaxUsers) break;
        const std::string& id = player->ID;
        if (!CurrentUser::isMe(id) && !std::ranges::count(joinedUsers, id) && !IsFriendWithUser(id)) ids.push_back(id);
    }
    game().random.shuffle(ids);
    return ids;
}

bool HelperFunctions::IsFriendWithUser(const std::string& userID) {
    const auto& friends = state<GameFriendsManager>();
    return friends.IsUserFriend(userID) || friends.IsAlreadyRequestSent(userID) || friends.IsUserRequested(userID) ||
           state<facebookLoginScript>().IsFbFriend(userID);
}

std::vector<Player> HelperFunctions::getFacebookFriends() {
    std::vector<Player> friends;
    // Without a list the result is empty, and ids that match no loaded player are left out.
    if (const auto& ids = state<facebookLoginScript>().fbFriendsDataList)
        for (const FBFriendData& each : *ids)
            if (const Player player = UserManager::GetUserFromFBUserId(each.id)) friends.push_back(player);
    return friends;
}

}  // namespace vantorel
