/*
 * Passes Google sign-ins and sign-outs on to the shared SignInFlow, and keeps no state of its own.
 */
#include "accounts/sign_in/google_sign_in.h"

#include "accounts/sign_in/sign_in_flow.h"
#include "core/online/internet.h"

namespace vantorel {

using enum SignInPlatform;

void GoogleSignInDemo::SignInWithGoogle() { state<SignInFlow>().signIn(Google); }

void GoogleSignInDemo::GoogleSignWithCallback(std::function<void(bool)> callback) {
    // The callback is moved into the lambda, because the routine may go on after this function has
    // returned.
    run(lastingHost(),
        [callback = std::move(callback)]() -> Routine { callback(bool(co_await state<SignInFlow>().signIn(Google))); });
}

bool GoogleSignInDemo::SilentlySigninIfLastLoggedInAsGoogleUser() {
    if (InternetConnection::isStoreOff() || !StaticGameVariables::CheckIsLoggedInId(Google)) return false;
    // The answer isn't awaited: true means that a silent sign-in was started, not that it
    // succeeded.
    state<SignInFlow>().signIn(Google, SignInMode::Silent);
    return true;
}

void GoogleSignInDemo::SignOutFromGoogle() {
    if (!InternetConnection::isStoreOff()) state<SignInFlow>().signOut(Google);
}

}  // namespace vantorel
