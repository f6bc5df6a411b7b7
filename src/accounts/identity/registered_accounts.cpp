/*
 * Keeps the list of registered account ids as JSON in the save. Each object works on its own copy,
 * so a change lasts only once `SaveEmailsEntries` is called, and objects loaded earlier don't see
 * it.
 */
#include "accounts/identity/registered_accounts.h"

#include <algorithm>

#include "accounts/account_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/session/static_game_variables.h"
#include "core/store/sprefs.h"

namespace vantorel {

EmailIDsEntriesInLocal::EmailIDsEntriesInLocal() {
    try {
        // The default "[]" makes a missing list parse as an empty one instead of being logged as
        // an error.
        AllEmaills = fromJson<std::vector<EmailEntry>>(SPrefs::GetString(AccountKeys::EmailEntrysForDBDocument, "[]"));
    } catch (const DataError&) {  // its message may quote an address
        DebugClass::DebugErrorMessage("The list of registered accounts can't be parsed.");
    }
}

bool EmailIDsEntriesInLocal::IsNeedToDoEntryInServer(const std::string& EmailID) const {
    // Searches the ids of all platforms, whichever one the caller has in mind.
    return std::ranges::none_of(
        AllEmaills, [&](const EmailEntry& entry) { return std::ranges::count(entry.PlatformIDs, EmailID) > 0; });
}

bool EmailIDsEntriesInLocal::hasSignIn() const {
    return std::ranges::any_of(AllEmaills, [](const EmailEntry& entry) {
        return entry.Platform != nameOf(SignInPlatform::Facebook) && !entry.PlatformIDs.empty();
    });
}

void EmailIDsEntriesInLocal::RegisterEmailInLocal(const std::string& Platform, const std::string& EmailID) {
    // Duplicates aren't filtered here, so ask `IsNeedToDoEntryInServer` first.
    if (const auto entry = std::ranges::find(AllEmaills, Platform, &EmailEntry::Platform); entry != AllEmaills.end())
        entry->PlatformIDs.push_back(EmailID);
    else
        AllEmaills.push_back({Platform, {EmailID}});
}

void EmailIDsEntriesInLocal::SaveEmailsEntries() const {
    SPrefs::SetString(AccountKeys::EmailEntrysForDBDocument, toJson(AllEmaills));
}

}  // namespace vantorel
