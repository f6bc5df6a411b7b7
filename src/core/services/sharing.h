// Opens the share sheet with a message and the game's store link:
//
//     service<Sharing>().InviteFriendsThroughNativeShare();
#pragma once
#include "core/service.h"
#include "core/vantorel.h"

namespace vantorel {

/// The accounts module provides it. Sharing pays nothing and stores nothing.
class Sharing {
public:
    virtual ~Sharing() = default;
    virtual void InviteFriendsThroughNativeShare() {}
    virtual void InviteFriendsThroughFBMessenger() {}  // goes straight to the messaging app if that is installed
    virtual void ShareStreakScoreWithFriendsThroughNativeShare() {}
};

}  // namespace vantorel
