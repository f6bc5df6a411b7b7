// The accounts that players have made on this computer. They are kept beside the store, and so outlive a save.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

struct LocalAccount {
    std::string address, name;
    RECORD(LocalAccount, address, name)
};

/// state<LocalAccounts>()
class LocalAccounts {
public:
    LocalAccounts();

    const std::vector<LocalAccount>& all() const { return accounts_; }  // the one that was used last comes first
    /// Adds the account, or renames the one with its address, and moves it to the front.
    void use(const LocalAccount&);
    void forget(const std::string& address);

private:
    void store() const;
    std::vector<LocalAccount> accounts_;
};

/// Returns the address trimmed and in lower case, or nullopt when it doesn't have the form name@host.domain.
std::optional<std::string> parseAddress(const std::string& typed);

}  // namespace vantorel
