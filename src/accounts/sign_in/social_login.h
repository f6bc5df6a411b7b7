// The social network's login, which links a profile and its friends to a Google or Apple account. The game offers it
// only with the setting accounts.socialProvider.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

struct FBUserData {
    std::string UserID, UserName, ProfilePicURL;
};

struct FBFriendData {
    std::string id;  // on the social network
};

/// The service that knows other players' profiles. The module with the user documents provides it.
class SocialProfiles {
public:
    virtual ~SocialProfiles() = default;
    /// Returns the social network id of a player, or an empty one when it is unknown.
    virtual std::string fbUserIDOf(const std::string& /*playerId*/) const { return ""; }
};

/// state<facebookLoginScript>()
class facebookLoginScript {
public:
    static bool isAvailable();  // show no login button without it

    /// Calls back once: with the user when the save id is settled, otherwise with an empty record. The callback may
    /// outlive the caller, so capture a Ref.
    void ModifyFBLogin(std::function<void(const FBUserData&)>);
    void LogOut();

    void GetFriendsPlayingThisGame();
    bool IsFbFriend(const std::string& playerId) const;

    FBUserData fbUserData;                                       // of the last login
    std::optional<std::vector<FBFriendData>> fbFriendsDataList;  // absent until the first fetch
    std::map<std::string, PictureName> profliepicturelist;       // by user id
};

}  // namespace vantorel
