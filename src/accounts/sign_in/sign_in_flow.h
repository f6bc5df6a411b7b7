// Signs the player in and out. All providers share this flow, and it runs without a screen:
//
//     run(lastingHost(), []() -> Routine {
//         if (co_await state<SignInFlow>().signIn(SignInPlatform::Google)) payReward();
//     });
#pragma once
#include <functional>
#include <string>

#include "accounts/sign_in/provider.h"
#include "engine/base/holds.h"
#include "engine/base/signal.h"

namespace vantorel {

inline const Setting<bool> SignInSilently("accounts.silentSignIn", false,
                                          "Asks the provider to confirm the signed-in account at each start.");

/// state<SignInFlow>()
class SignInFlow : public Mortal {
public:
    /// Merges a cloud save into the device, writes the result back, and calls `done` once.
    using FullSync = std::function<void(const std::string& saveId, std::function<void()> done)>;
    /// Call it once, after Identity::start.
    void start(FullSync);

    /// Asks the provider, and settles the account's save id. Only then are the account's keys stored and the answer
    /// given. The full sync starts a frame later. A second call meanwhile is answered with Cancelled.
    Answer<SignInResult> signIn(SignInPlatform, SignInMode = SignInMode::Interactive);
    bool isSigningIn() const { return signingIn_.running(); }
    /// The account's save stays with the account. The next player on this device gets another one.
    void signOut(SignInPlatform);
    /// Signs out of every account and forgets the guest id, so that nothing more is sent to the current save.
    void forgetSave();
    /// Forgets whom the account with this save belonged to, after it was deleted. The progress on this device stays.
    void forgetPerson(const std::string& saveId);

    /// Records a sign-in, whose key is already stored, or a sign-out. Raises GameDelegates::onUpdateLogInStatus.
    void SetSignIn(SignInPlatform, bool value);
    /// Asks the store for this device's guest id, and stores it. The answer is empty when that fails. It is then asked
    /// again in the background.
    Answer<std::string> fetchGuestId();
    void keepAskingForGuestId();
    /// Merges and writes the cloud save of Identity::saveId. `platform` decides what the player sees meanwhile.
    void DoFullSyncOnSignIn(SignInPlatform platform);

    /// The sync after a sign-in can restart the game. Hold this to delay it briefly, while a reward is shown.
    Holds syncDelays;

    /// The steps during which the player waits.
    enum class Step { Settling, Syncing };
    Signal<SignInPlatform, Step> onStepBegun, onStepEnded;
    Signal<> onFailed;  // a sign-in that the player started has failed

    // For the module that keeps the player's user document.
    Signal<> onUserDocumentWanted;                 // create it if it isn't loaded
    Signal<> onSocialProfileUnlinked;              // clear its social network id and picture
    Signal<const std::string&> onPersonForgotten;  // by save id; delete what names the person on this device

private:
    Routine runSignIn(SignInProvider&, SignInPlatform, SignInMode, Answer<SignInResult>);
    Routine settleSaveId(SignInPlatform, ProviderUser, std::string& saveId);
    void leaveAccount(SignInPlatform);
    void forgetGuestId();
    void replaceDeniedId(const std::string& saveId);

    FullSync fullSync_;
    Routine signingIn_, asking_;
    int signOuts_ = 0;
};

}  // namespace vantorel
