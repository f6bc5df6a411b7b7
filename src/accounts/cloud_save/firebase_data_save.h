// Reads, merges, writes and deletes the cloud save of one device. It has no screens and no global state, so several
// can run side by side. The game reaches its own through LoginServerReadWriteController.
//
//     FirebaseDataSave cloud(device);
//     cloud.DoFullSyncReadWrite(saveId, [](const SyncResult& result) { ... });
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "accounts/cloud_save/cloud_history.h"
#include "accounts/cloud_save/offline_ledger.h"
#include "accounts/cloud_save/save_contents.h"
#include "accounts/cloud_save/sync_device.h"
#include "engine/base/signal.h"
#include "engine/data/describe.h"

namespace vantorel {

/// It is true only when everything was done.
struct SyncResult {
    INNER_ENUM(Outcome, Done, Partial, NoSaveId, Offline, LevelRunning, OtherDevice, Denied, TimedOut, Failed)

    Outcome outcome = Outcome::Failed;  // Partial: fields that can't be read were left out
    bool merged = false;                // the cloud was merged into the device, even if the write then failed
    bool isBehind = false;              // a write has left alone what another device has written since the last sync
    explicit operator bool() const { return outcome == Outcome::Done; }
};

/// Operations run one at a time, in the order of the calls. Each calls back once, within `Timeout` of its call, and
/// possibly inside it. Destroying the object drops the callbacks. A deletion takes more steps, and so more time.
class FirebaseDataSave : public Mortal {
public:
    static constexpr double Timeout = 18, DeletionTimeout = 90;  // real seconds
    using Done = std::function<void(const SyncResult&)>;

    explicit FirebaseDataSave(SyncDevice& device) : device_(device) {}

    /// Reads all documents, merges them into the device, and writes the result back.
    void DoFullSyncReadWrite(const std::string& saveId, Done = {});
    /// These merge nothing, so they may run during a level. The cloud keeps the progress that it has beyond the device.
    /// A device that has never merged an existing save writes only its progress.
    void WriteGlobalDataToServer(const std::string& saveId, Done = {});
    void writeGlobalAndTruckDataToServer(const std::string& saveId, int truck, Done = {});

    /// Ends with OtherDevice if another device has claimed the save. Otherwise it claims a save that nobody has, and
    /// syncs.
    void syncUnlessOnOtherDevice(const std::string& saveId, Done);
    /// Claims the save for this device.
    void WriteDeviceID(const std::string& saveId, Done = {});

    /// Runs the deletion steps, deletes the save's documents, and then its mapping. It stops at the first failure.
    void DeleteUserAllData(const std::string& saveId, Done);
    /// A step deletes a module's own documents of the player and answers whether that worked. It may be repeated.
    using DeletionStep = std::function<Answer<bool>(const std::string& saveId)>;
    void addDeletionStep(DeletionStep step) { deletionSteps_.push_back(std::move(step)); }

    Signal<const std::string&> denied;  // the store has refused this save id

private:
    struct Operation {
        std::string saveId;
        std::optional<int> truck{};
        double timeout = Timeout;
        SyncResult result{};

        /// Records the error of a request that has failed, and returns whether it has.
        bool failed(const Reply&);
    };
    using Work = Routine (FirebaseDataSave::*)(Operation&);
    Routine perform(Work, Operation, Done);

    Routine sync(Operation& operation) { co_await exchange(operation, true); }
    Routine write(Operation& operation) { co_await exchange(operation, false); }
    Routine exchange(Operation&, bool isFullSync);
    bool merge(Operation&, const SaveContents& cloud, CloudHistory&, OfflineLedger&);  // returns false during a level
    Routine checkDevice(Operation&);
    Routine checkAndSync(Operation&);
    Routine claim(Operation&);
    Routine erase(Operation&);

    Answer<ReadResult<std::vector<Document>>> read(const std::vector<DocumentPath>&);
    Answer<Reply> commit(Batch, std::vector<Document> unchanged = {});
    Documents* reachableStore() { return device_.isOnline() ? device_.db() : nullptr; }

    SyncDevice& device_;
    int called_ = 0, finished_ = 0;  // numbers of operations
    std::string LastCheckUserID;     // the save that this device is known to have claimed
    std::vector<DeletionStep> deletionSteps_;
};

}  // namespace vantorel
