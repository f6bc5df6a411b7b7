// The rules that combine a device's save with its cloud save, in both directions. They need no store and no screen.
// docs/cloud_save.md has a table of them.
#pragma once
#include <functional>
#include <map>
#include <vector>

#include "accounts/cloud_save/cloud_history.h"
#include "accounts/cloud_save/offline_ledger.h"
#include "accounts/cloud_save/save_contents.h"

namespace vantorel {

/// Returns the sub-level that gives a level's key, or 0 if that is unknown.
using KeySubLevelOf = std::function<int(int level)>;

/// Merges the cloud's contents into the device's save. The caller stores the history, and reloads what it caches.
void mergeCloudSave(const SaveContents& cloud, LocalSave&, CloudHistory&, OfflineLedger&, const TruckTable&,
                    const KeySubLevelOf&);

/// The fields to write, by document. They never include one that was rejected, in the cloud or on the device.
struct CloudWrite {
    Data::Map global;
    std::map<int, Data::Map> trucks;
};

/// Returns the device's global values and trucks, raised to the cloud's progress wherever that is further.
CloudWrite writeOver(const SaveContents& cloud, const SaveContents& device);

/// Leaves out what another device has written since this one last merged the save, except for progress. Returns whether
/// there is something.
bool keepNewsInCloud(CloudWrite&, const SaveContents& cloud, const CloudHistory&);

/// Leaves out every field that isn't progress.
void keepOnlyProgress(CloudWrite&);

/// Takes the balances that the write carries out of the ledger, since they already include it.
void clearLedger(OfflineLedger&, const CloudWrite&);

}  // namespace vantorel
