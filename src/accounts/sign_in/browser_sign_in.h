// Signs in with a provider that the server names, in the player's browser. It runs OpenID Connect's authorisation code
// flow with PKCE, and shows no screens: browser_sign_in_popup.h has the popup that is open meanwhile.
#pragma once
#include <stop_token>
#include <string>

#include "accounts/sign_in/provider.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<BrowserSignIn>()
class BrowserSignIn : public SignInProvider, public Mortal {
public:
    ~BrowserSignIn() override { stop_.request_stop(); }

    /// Returns whether the server has a provider for this platform.
    static bool offers(SignInPlatform);

    /// A silent sign-in is answered at once, because the server confirms the account at each connection.
    Answer<SignInResult> signIn(SignInPlatform, SignInMode) override;
    bool isWaiting() const { return !answer_.given(); }
    void cancel() { finish({SignInStatus::Cancelled}); }
    /// Opens the provider's page once more, in case the player has closed it.
    void openPage();

    Signal<> onBegun, onEnded;

private:
    Routine runSignIn(SignInPlatform);
    void finish(const SignInResult&);

    std::string page_;                             // the provider's; empty until the browser can be opened
    std::string game_, way_;                       // where the browser begins, and the secret that it brings once
    Answer<SignInResult> answer_{SignInResult()};  // to the sign-in that is running
    Routine running_;
    std::stop_source stop_;
};

}  // namespace vantorel
