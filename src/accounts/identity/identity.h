// Who the player is: the device, the signed-in accounts and the save id. Identity hands these to the store.
//
//     const std::string id = Identity::saveId();
//     if (id.empty()) return;
//     const Reply reply = co_await documents()->merge(saveDocuments(id) / "GlobalData", fields);
//     if (reply.error == Reply::Error::Denied) state<Identity>().onSaveIdDenied.raise(id);
#pragma once
#include <optional>
#include <string>

#include "engine/base/signal.h"
#include "records/documents/credentials.h"

namespace vantorel {

/// state<Identity>()
class Identity : public Mortal {
public:
    /// Loads the device key and sets Platform::deviceId. The store gets the credentials as soon as it is connected.
    void start();
    void start(std::string deviceKey);  // for a simulated device
    /// Replaces the device key, so that the store can't tell that the next player was the last one.
    void forgetDevice();

    /// Returns the id of the cloud save to read and write: the account's when signed in, otherwise the device's guest
    /// id. It is empty while there is none.
    static std::string saveId();
    static bool isSignedIn();  // the value of SignInState::IsLoggedIn

    /// Computes SignInState::IsLoggedIn from the save, and hands the credentials to the store. Call it after changing
    /// an account's key, "Login_UserID" or "Device_UserID".
    void refresh();

    /// Adds the account of a sign-in in progress to the credentials, or takes it away again.
    void setSigningIn(std::optional<Credentials::Account>);

    /// Raise it when the store denies a request for this save id. The sign-in flow then replaces the id.
    Signal<const std::string&> onSaveIdDenied;

private:
    Credentials credentials() const;

    std::string deviceKey_;
    std::optional<Credentials::Account> signingIn_;
};

}  // namespace vantorel
