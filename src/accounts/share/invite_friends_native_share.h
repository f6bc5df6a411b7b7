// The messages that a player can share. Call them through service<Sharing>().
#pragma once
#include "core/services/sharing.h"

namespace vantorel {

class InviteFriendsNativeShare : public Sharing {
public:
    void InviteFriendsThroughNativeShare() override;
    void InviteFriendsThroughFBMessenger() override;
    void ShareStreakScoreWithFriendsThroughNativeShare() override;
};

}  // namespace vantorel
