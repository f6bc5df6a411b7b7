// Verifies with the sign-in provider that a player owns an account. See docs/server.md.
#pragma once
#include <chrono>
#include <map>
#include <memory>
#include <string>

#include "core/online/server_sign_in.h"

namespace vantorel {

/// An OpenID Connect provider. The game gets the fields of SignInIssuer.
struct SignInProviderSettings : SignInIssuer {
    bool trustUnverifiedEmails = false;  // for a provider that doesn't say whether an address is verified
    RECORD(SignInProviderSettings, issuer, clientId, clientSecret, ports, trustUnverifiedEmails)
};
using SignInProviders = std::map<std::string, SignInProviderSettings>;  // by platform

class AccountCheck {
public:
    virtual ~AccountCheck() = default;
    /// Returns the id of the account for which the token was issued, or an empty one when the token isn't valid.
    /// `nonce` is the one that the welcome message gave to this connection. Blocks, and any thread may call it.
    virtual std::string verify(const std::string& platform, const std::string& token, const std::string& nonce) = 0;
};
/// Throws DataError for settings with which nobody could sign in. It reads a provider's keys again when a token names
/// an unknown one, but waits this long after the last time.
std::unique_ptr<AccountCheck> makeAccountCheck(const SignInProviders&,
                                               std::chrono::seconds keyFetchPause = std::chrono::minutes(1));

}  // namespace vantorel
