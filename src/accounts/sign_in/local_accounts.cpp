/*
 * Keeps the list of local accounts in memory and in one file. The constructor reads the file, and
 * each change writes the whole list again, so the order of use outlives a restart. The list
 * compares addresses exactly, and parseAddress gives the form that makes such a comparison work.
 */
#include "accounts/sign_in/local_accounts.h"

#include <algorithm>
#include <cctype>

#include "connection/cloud.h"
#include "core/service.h"
#include "engine/platform/storage.h"

namespace vantorel {

namespace {

// An empty path means that there is no local folder; store() then writes nothing.
std::filesystem::path accountsFile() {
    const std::filesystem::path folder = service<CloudBackEnd>().localFolder();
    return folder.empty() ? folder : folder / "local_accounts";
}

}  // namespace

LocalAccounts::LocalAccounts() {
    std::string text;
    if (!readFile(accountsFile(), text)) return;
    try {
        accounts_ = fromJson<std::vector<LocalAccount>>(text);
    } catch (const DataError&) {
        moveAside(accountsFile());  // nothing is lost: entering an address again leads to the same save
    }
}

void LocalAccounts::use(const LocalAccount& account) {
    // Removing the old entry first keeps each address unique: using B in the list A, B, C gives B,
    // A, C.
    std::erase_if(accounts_, [&](const LocalAccount& other) { return other.address == account.address; });
    accounts_.insert(accounts_.begin(), account);
    store();
}

void LocalAccounts::forget(const std::string& address) {
    // erase_if returns how many entries it removed, so an unknown address causes no write.
    if (std::erase_if(accounts_, [&](const LocalAccount& each) { return each.address == address; })) store();
}

void LocalAccounts::store() const {
    if (!accountsFile().empty() && !writeFile(accountsFile(), toJson(accounts_), /*onlyForUser=*/true))
        log("The list of accounts could not be written.");
}

std::optional<std::string> parseAddress(const std::string& typed) {
    std::string address(trimmed(typed));
    for (char& letter : address) letter = char(std::tolower(static_cast<unsigned char>(letter)));
    const size_t at = address.find('@'), dot = address.rfind('.');
    const bool valid = std::ranges::count(address, '@') == 1 && address.find(' ') == address.npos && at > 0 &&
                       dot != address.npos && dot > at + 1 && dot + 1 < address.size();
    return valid ? std::optional(address) : std::nullopt;
}

}  // namespace vantorel
