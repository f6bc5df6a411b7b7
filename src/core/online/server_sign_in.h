// What the server has said about signing in. The connection to the server fills it in, and the sign-in flow reads it.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/data/describe.h"

namespace vantorel {

/// A platform's sign-in provider, as the server's welcome message describes it.
struct SignInIssuer {
    std::string issuer;  // the address of an OpenID Connect provider
    std::string clientId;
    std::string clientSecret;  // some providers want one even from a desktop app, where it is no secret
    std::vector<int> ports;    // of this computer, to which the provider may redirect; 0 is any port
    RECORD(SignInIssuer, issuer, clientId, clientSecret, ports)
};

/// state<ServerSignIn>()
struct ServerSignIn {
    std::map<std::string, SignInIssuer> issuers;  // by platform; kept while the connection is lost
    std::string nonce;                            // of the present connection; empty without one

    /// Raised when a connection has brought the issuers and its nonce.
    Signal<> onWelcome;
    /// Raised for each account that the server did not accept, with its platform and id.
    Signal<const std::string&, const std::string&> onAccountRefused;
};

}  // namespace vantorel
