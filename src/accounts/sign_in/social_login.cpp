/*
 * Wraps the shared sign-in flow for the social network and keeps the last user and the friends
 * list, which IsFbFriend then searches.
 */
#include "accounts/sign_in/social_login.h"

#include <algorithm>

#include "accounts/sign_in/sign_in_flow.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/service.h"

namespace vantorel {

using enum SignInPlatform;

bool facebookLoginScript::isAvailable() { return providerOf(Facebook); }

void facebookLoginScript::ModifyFBLogin(std::function<void(const FBUserData&)> callback) {
    run(lastingHost(), [this, callback = std::move(callback)]() -> Routine {
        const SignInResult result = co_await state<SignInFlow>().signIn(Facebook);
        // A failed or cancelled login overwrites the previous user with an empty record, which is
        // also what the callback gets.
        fbUserData = {result.user.id, result.user.name, result.user.photoUrl};
        if (result) GetFriendsPlayingThisGame();
        callback(fbUserData);
    });
}

void facebookLoginScript::LogOut() { state<SignInFlow>().signOut(Facebook); }

void facebookLoginScript::GetFriendsPlayingThisGame() {
    // Starts from an empty list, so without a provider it counts as fetched, with no friends.
    auto& friends = fbFriendsDataList.emplace();
    if (const SignInProvider* provider = providerOf(Facebook))
        for (const std::string& id : provider->friends()) friends.push_back({id});
}

bool facebookLoginScript::IsFbFriend(const std::string& playerId) const {
    const std::string id = service<SocialProfiles>().fbUserIDOf(playerId);
    // An unknown id or a list not yet fetched means no friend.
    return !id.empty() && fbFriendsDataList && std::ranges::count(*fbFriendsDataList, id, &FBFriendData::id) > 0;
}

}  // namespace vantorel
