/*
 * Reduces a strip of portraits to its first one, and sorts players by whether they are Facebook
 * friends.
 */
#include "social/friends/user_displayer.h"

#include "accounts/sign_in/social_login.h"
#include "engine/scene/game.h"
#include "engine/ui/button.h"

namespace vantorel {

DEFINE_COMPONENT(UserDisplayer)

void UserDisplayer::HideExtraBlocks() {
    for (const auto& portrait : usersObjects) {
        portrait->object().need<Button>().setEnabled(false);
        // The others shrink to nothing but stay active. front() is called only inside the loop, so
        // the strip may be empty.
        if (portrait != usersObjects.front() && portrait->object().active()) portrait->object().scale = {0, 0};
    }
}

std::vector<Player> UserDisplayer::SortUsersByFacebookFriends(const std::vector<Player>& players) {
    std::vector<Player> friends, others;
    for (const Player& player : players)
        (state<facebookLoginScript>().IsFbFriend(player->ID) ? friends : others).push_back(player);
    friends.insert(friends.end(), others.begin(), others.end());
    return friends;
}

}  // namespace vantorel
