// The account ids that this device knows to be listed in a mapping document, so that it registers each only once.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

class EmailIDsEntriesInLocal {
public:
    struct EmailEntry {
        std::string Platform;
        std::vector<std::string> PlatformIDs;
        RECORD(EmailEntry, Platform, PlatformIDs)
    };

    /// Loads the list from the save. One that can't be parsed counts as empty.
    EmailIDsEntriesInLocal();

    /// True when no platform lists the id.
    bool IsNeedToDoEntryInServer(const std::string& EmailID) const;
    /// Whether somebody has signed in since the game was installed. A link to the social network is no sign-in.
    bool hasSignIn() const;
    void RegisterEmailInLocal(const std::string& Platform, const std::string& EmailID);  // in memory only
    void SaveEmailsEntries() const;

    std::vector<EmailEntry> AllEmaills;  // one entry for each platform
};

}  // namespace vantorel
