// Who makes a request to the document store: what a client hands over, and what the store makes of it.
#pragma once
#include <compare>
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

/// What a client hands to the store. It holds secrets, so never log it.
struct Credentials {
    struct Account {
        std::string platform, id;
        std::string token;  // the provider's proof; set only during the sign-in itself
    };
    std::string deviceKey;
    std::vector<Account> accounts;  // at most one for each platform
    std::string player;             // the save id that the client claims, or empty
};

/// What the store has accepted of a client's credentials.
struct Caller {
    std::string device;                                        // the device id; empty without a device key
    std::map<std::string, std::string, std::less<>> accounts;  // the account ids, by platform
    std::string claimedPlayer;                                 // proves nothing: rules use Access::player
    bool isOperator = false;                                   // no rule applies; see operatorOf
    bool needsAccount = false;                                 // to write to others: players can sign in on this server
    std::string reservedSaveId = {};                           // only this caller may give it to a new save

    /// Returns the caller's account id on the platform, or an empty one.
    std::string account(std::string_view platform) const;

    auto operator<=>(const Caller&) const = default;
};

/// Returns the hash of the key, which may be shown and stored anywhere. An empty key has an empty id.
std::string deviceIdOf(const std::string& deviceKey);

}  // namespace vantorel
