// Decides when the cloud save is read and written, and for which save id. docs/cloud_save.md lists the occasions.
//
//     state<LoginServerReadWriteController>().DoFullSyncWriteAll([](bool saved) { ... });
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "accounts/cloud_save/balance_snapshot.h"
#include "accounts/cloud_save/firebase_data_save.h"
#include "accounts/cloud_save/game_sync_device.h"

namespace vantorel {

/// Each callback is called once, within 20 seconds and possibly inside the call. It gets true only if all was done.
class LoginServerReadWriteController : public Mortal {
public:
    using Done = std::function<void(bool)>;

    /// Adds the hooks. Call it after Identity::start, so that the store knows the player before the first sync.
    void start();

    // ---- syncs: they merge the cloud save into the device and write the result back

    /// Syncs the current player's save, and closes the waiting overlay.
    void DoFullSyncWriteAll(Done IsTaskComplete = {});
    /// The sync after a sign-in. It closes the waiting overlay, and restarts at the title if the map is out of date.
    void DoFullSyncReadAllWriteAll(const std::string& UserID, Done = {});

    /// True while the signed-in player's progress has never reached this device. It is fetched as soon as possible.
    bool isProgressMissing() const;

    /// Raised with the save id after a sync has merged, so that the player's user document is created or updated.
    Signal<const std::string&> userDocumentDue;

    // ---- writes. They do nothing offline or without a save id.

    void LevelComplete_WriteToServerCall();  // the global values and the current truck
    void UpgradeScreen_WriteToServerCall() { LevelComplete_WriteToServerCall(); }
    /// See PanelSnapshots, through which earlier modules call these.
    void InitPanelOpenBalance();
    void InitPanelCloseBalance(const std::string& FromPanel, bool ForceFullyUpdateData);

    // ---- the one-device check. The setting accounts.oneDeviceCheck runs it before a signed-in player's syncs.

    /// Raised with the save id when the check has stopped a sync.
    Signal<const std::string&> claimedByOtherDevice;
    void WriteDeviceIDOnServer(const std::string& userId);
    /// Claims the save for this device, and runs the sync after a sign-in behind the waiting overlay.
    void WriteDeviceId_And_DoFullSyncOnSignIn(const std::string& userId);

    // ---- deleting

    /// Deletes all that the cloud has of the current player, the mapping last. The local save stays as it is.
    void DeleteMyDataCall(Done);
    void addDeletionStep(FirebaseDataSave::DeletionStep step) { cloud_.addDeletionStep(std::move(step)); }

private:
    void OnFirebaseInitlized();
    void sync(const std::string& saveId, FirebaseDataSave::Done);
    void SyncComplete();
    Routine restartAtTitle();
    Routine fetchMissingProgress();
    void syncInBackground();
    void writeGlobalData();
    void written(const SyncResult&);
    void catchUp();

    GameSyncDevice device_;
    FirebaseDataSave cloud_{device_};
    BalanceSnapshot beforeOpen_, afterClose_;
    Routine fetching_;
    bool isBehind_ = false;        // another device has written since the last sync
    std::optional<int> SyncLevel;  // the highest unlocked level when a sync last restarted the game
};

}  // namespace vantorel
