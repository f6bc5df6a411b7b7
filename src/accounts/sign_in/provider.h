// A sign-in provider proves who the player is. It is the browser when the game plays on a server, and otherwise the
// account chooser. Settings put a script or test accounts in its place.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "core/session/static_game_variables.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"

namespace vantorel {

struct ProviderUser {
    std::string id{};  // for Google, the e-mail address
    std::string name{}, photoUrl{};
    std::string token{};  // goes to the store during the sign-in, and nowhere else
};

enum class SignInStatus { SignedIn, Cancelled, Failed };

struct SignInResult {
    SignInStatus status = SignInStatus::Failed;
    ProviderUser user{};  // empty unless the player has signed in
    explicit operator bool() const { return status == SignInStatus::SignedIn; }
};

/// Silent confirms the signed-in account without asking the player. Games asks for the player's gaming profile.
enum class SignInMode { Interactive, Silent, Games };

class SignInProvider {
public:
    virtual ~SignInProvider() = default;
    /// Answers exactly once, on the main thread.
    virtual Answer<SignInResult> signIn(SignInPlatform, SignInMode) = 0;
    virtual void signOut(SignInPlatform) {}
    virtual void disconnect(SignInPlatform) {}  // takes back what the player has allowed the game
    /// Returns the account ids of the player's friends who play the game.
    virtual std::vector<std::string> friends() const { return {}; }
};

/// Returns null when the player can't sign in with this platform on this device.
SignInProvider* providerOf(SignInPlatform);
/// Returns whether the player can get an account at all. A server may offer none.
bool canSignIn();

/// state<ScriptedProvider>(): the provider of tests and scripts.
class ScriptedProvider : public SignInProvider {
public:
    std::deque<SignInResult> results;  // for the next sign-ins; without one, a sign-in is cancelled
    std::vector<std::string> friendIds;

    Answer<SignInResult> signIn(SignInPlatform, SignInMode) override;
    std::vector<std::string> friends() const override { return friendIds; }
};

inline const Setting<bool> UseScriptedProvider("accounts.scriptedProvider", false,
                                               "Lets a script answer sign-ins in place of the account chooser.");
inline const Setting<bool> UseSocialProvider("accounts.socialProvider", false,
                                             "Offers the social network's login, which a script answers.");
inline const Setting<bool> UseTestAccounts("accounts.testAccounts", false,
                                           "Signs in with the built-in test accounts, without asking.");

}  // namespace vantorel
