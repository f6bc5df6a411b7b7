// The ways to sign in and out with Google. They do nothing while the device is offline, except to report the failure.
#pragma once
#include <functional>

#include "core/vantorel.h"

namespace vantorel {

class GoogleSignInDemo {
public:
    static void SignInWithGoogle();
    /// Calls back once, with true when the save id is settled. The callback may outlive the caller, so capture a Ref.
    static void GoogleSignWithCallback(std::function<void(bool)>);
    /// Returns false when the device is offline, or the player is not signed in with Google.
    static bool SilentlySigninIfLastLoggedInAsGoogleUser();
    static void SignOutFromGoogle();
};

}  // namespace vantorel
