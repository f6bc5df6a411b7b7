// Everything that the cloud save needs from the device that it runs on. GameSyncDevice is the game's; a test makes one
// for each device that it simulates.
#pragma once
#include <string>

#include "accounts/cloud_save/local_save.h"
#include "core/progress/truck_table.h"
#include "records/documents/documents.h"

namespace vantorel {

class SyncDevice : public LocalSave {
public:
    virtual std::string deviceId() const = 0;
    virtual bool isOnline() const = 0;
    virtual Documents* db() = 0;  // null until the back-end is ready
    virtual bool isLevelRunning() const = 0;
    /// True if the player is signed in, and this is the account's save.
    virtual bool isAccountsSave(const std::string& saveId) const = 0;

    /// The answer is given once the changes made so far are on disk.
    virtual Answer<bool> untilSaved() = 0;
    /// Reloads what is cached of the save. It is called right after each merge.
    virtual void reload() = 0;
    virtual void reportProblem(const std::string& text) = 0;

    virtual const TruckTable& trucks() const = 0;
    virtual int keySubLevel(int level) const = 0;  // 0 if it is unknown
};

}  // namespace vantorel
