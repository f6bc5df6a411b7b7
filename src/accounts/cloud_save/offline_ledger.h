// What the player has spent and earned on this device, as far as a cloud save doesn't include it yet.
#pragma once
#include <map>
#include <string>

#include "accounts/cloud_save/cloud_fields.h"
#include "accounts/cloud_save/local_save.h"

namespace vantorel {

/// The game counts each balance in the local save. An account's save settles the count for good. A guest's save only
/// notes how much of it is included, because the account that the player signs in to later has never seen it.
class OfflineLedger {
public:
    OfflineLedger(LocalSave&, const std::string& saveId, bool isAccounts);

    /// Returns what was spent minus what was earned since this save last included the balance, which it does from now
    /// on.
    int take(const CloudField&);
    /// Undoes all calls of `take` for an account's save, when another device has written first and this one's write
    /// didn't happen.
    void putBack();
    /// Call it when another account signs in. What was spent until then was the last one's.
    static void forgetSpending();

private:
    LocalSave& save_;
    std::string saveId_;
    bool isAccounts_;
    std::map<std::string, int> taken_;  // by the key of the balance
};

}  // namespace vantorel
