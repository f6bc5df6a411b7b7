/*
 * Ties the game's events to cloud syncs and writes. The hooks added at the start cover a won
 * level, a purchase, the end of an outage, a scene load and the Firebase start. Syncs pass through
 * one private method, which connects, runs the merge and reacts to its result: it announces the
 * user document or another device's claim, or starts a retry loop while progress is missing. A
 * write reports whether the device is behind, and that flag leads to a background sync on the map.
 */
#include "accounts/cloud_save/login_server_read_write_controller.h"

#include <utility>

#include "accounts/cloud_save/cloud_history.h"
#include "accounts/identity/identity.h"
#include "ads_analytics/ads/ads_master.h"
#include "connection/cloud.h"
#include "connection/server_outage.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "core/services/launch_intent.h"
#include "core/services/panel_snapshots.h"
#include "core/services/purchases.h"
#include "core/session/always_alive_script.h"
#include "engine/loading/scenes.h"
#include "engine/scene/setting.h"
#include "progression/ending/level_won.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

const Setting<bool> OneDeviceCheck("accounts.oneDeviceCheck", false,
                                   "Stops a signed-in player's sync when another device has claimed the save.");

constexpr float RetryPause = 6;  // real seconds

struct Snapshots : PanelSnapshots {
    void InitPanelOpenBalance() override { state<LoginServerReadWriteController>().InitPanelOpenBalance(); }
    void InitPanelCloseBalance(const std::string& panel, bool force) override {
        state<LoginServerReadWriteController>().InitPanelCloseBalance(panel, force);
    }
};

bool isOnMap() { return state<Scenes>().name() == "LevelScene"; }
bool takesSnapshots() { return Identity::isSignedIn() && !InternetConnection::isStoreOff(); }

/// A game that started offline hasn't connected yet.
void connect() { state<FirebaseCommonInitilizer>().InitializeFirebaseAgain(); }

void hideOverlay() {
    if (AdsMaster::instance && AdsMaster::instance->IsLoadingScreenActive()) AdsMaster::instance->OffAdLoadingScreen();
}

void logOutcome(const char* label, const SyncResult& result) {
    DebugClass::DebugMessageWithColor(label + nameOf(result.outcome), "yellow");
}

void logWrite(const SyncResult& result) {
    if (result)
        DebugClass::DebugNormalMessage("WriteGlobalDataToServer Sucessfully!");
    else if (result.outcome != SyncResult::Outcome::Offline && result.outcome != SyncResult::Outcome::NoSaveId)
        DebugClass::DebugErrorMessage("WriteGlobalDataToServer Error: " + nameOf(result.outcome));
}

}  // namespace

void LoginServerReadWriteController::start() {
    provide<PanelSnapshots>(std::make_unique<Snapshots>());
    state<LevelWon>().add(LevelWonPlace::CloudSave, *this,
                          [this](const WonLevel&) { LevelComplete_WriteToServerCall(); });
    // The shop may stay open for long, or the device be lost.
    state<Purchases>().granted.listen(*this, [this](const Purchase&, const auto&) { writeGlobalData(); });
    state<ServerOutage>().ended.listen(*this, [this] {
        // The write reads the current truck from AlwaysAliveScript, so the instance must exist.
        // During a level nothing is written here.
        if (AlwaysAliveScript::instance && !device_.isLevelRunning()) LevelComplete_WriteToServerCall();
    });
    state<Scenes>().loaded.listen(*this, [this](const std::string&) { catchUp(); });
    cloud_.denied.listen([](const std::string& saveId) { state<Identity>().onSaveIdDenied.raise(saveId); });
    FirebaseCommonInitilizer::AddFirebaseInitAction(*this, [this] { OnFirebaseInitlized(); });
}

// ---- syncs

void LoginServerReadWriteController::OnFirebaseInitlized() {
    if (!isOnMap() && !device_.isLevelRunning()) syncInBackground();
}

void LoginServerReadWriteController::syncInBackground() {
    if (Identity::saveId().empty()) return;
    // The player doesn't wait for this sync, and may have reached the map when it ends.
    sync(Identity::saveId(), [this, level = highestLevelUnlocked()](const SyncResult& result) {
        logOutcome("DoFullSyncWriteAll Completed: ", result);
        // The level was captured before the sync began, so a restart is considered only if it has
        // changed since: 12 before and 15 after leads to SyncComplete, 12 and 12 doesn't.
        if (result.merged && isOnMap() && highestLevelUnlocked() != level) SyncComplete();
    });
}

void LoginServerReadWriteController::DoFullSyncWriteAll(Done IsTaskComplete) {
    sync(Identity::saveId(), [done = std::move(IsTaskComplete)](const SyncResult& result) {
        logOutcome("Is WriteAllDataToServer Done: ", result);
        hideOverlay();
        if (done) done(bool(result));
    });
}

void LoginServerReadWriteController::DoFullSyncReadAllWriteAll(const std::string& UserID, Done done) {
    sync(UserID, [this, done = std::move(done)](const SyncResult& result) {
        logOutcome(result.merged ? "Is WriteAllDataToServer done: " : "Is ReadAllDataFromServer done: ", result);
        hideOverlay();
        if (result.merged) SyncComplete();
        if (done) done(bool(result));
    });
}

void LoginServerReadWriteController::sync(const std::string& saveId, FirebaseDataSave::Done done) {
    connect();
    auto finish = [this, saveId, done = std::move(done)](const SyncResult& result) {
        // A merge can still end with a failed outcome. Only a denied one keeps the user document
        // from being announced.
        if (result.merged && result.outcome != SyncResult::Outcome::Denied) userDocumentDue.raise(saveId);
        done(result);
        if (result.outcome == SyncResult::Outcome::OtherDevice) {
            fetching_.stop();  // or the player would be asked again and again
            claimedByOtherDevice.raise(saveId);
        } else if (isProgressMissing() && !fetching_.running()) {
            // The retry loop's own syncs come back through here too, so the check for a running
            // loop keeps them from replacing it.
            fetching_ = fetchMissingProgress();
        }
    };
    if (OneDeviceCheck.get() && Identity::isSignedIn())
        cloud_.syncUnlessOnOtherDevice(saveId, std::move(finish));
    else
        cloud_.DoFullSyncReadWrite(saveId, std::move(finish));
}

bool LoginServerReadWriteController::isProgressMissing() const {
    return Identity::isSignedIn() && CloudHistory::load(device_, Identity::saveId()).empty();
}

// Retries until the history has entries. Each pass waits a random 3 to 6 real seconds, then until
// the store is on and no level is running.
Routine LoginServerReadWriteController::fetchMissingProgress() {
    while (isProgressMissing()) {
        co_await realSeconds(game().random.range(RetryPause / 2, RetryPause));
        co_await until([this] { return !InternetConnection::isStoreOff() && !device_.isLevelRunning(); });
        const Answer<bool> synced;
        // Another sync may have fetched the progress during the waits.
        if (isProgressMissing()) {
            // The answer only wakes the loop; isProgressMissing decides whether it goes on.
            DoFullSyncReadAllWriteAll(Identity::saveId(), [synced](bool done) { synced.give(done); });
            co_await synced;
        }
    }
}

void LoginServerReadWriteController::SyncComplete() {
    if (!isOnMap() || device_.isLevelRunning()) return;
    // Remembers the level, so that syncs at an unchanged level don't restart the game over and
    // over. SyncLevel starts empty, which differs from any level: a first sync at 15 restarts, a
    // second at 15 doesn't, and one at 17 does. The return above leaves SyncLevel untouched.
    if (std::exchange(SyncLevel, highestLevelUnlocked()) != highestLevelUnlocked()) restartAtTitle();
}

/// The player may be in the middle of a game on the map, which would be lost.
Routine LoginServerReadWriteController::restartAtTitle() {
    co_await until([] { return !state<LaunchIntent>().isPlaying.held(); });
    // The wait can outlast the map, so the scene is checked again.
    if (isOnMap()) Sceneloader::instance->LoadFirstScene();
}

// ---- writes

void LoginServerReadWriteController::LevelComplete_WriteToServerCall() {
    // Without documents nothing is written and written isn't called, so isBehind_ keeps its value.
    if (!documents()) return;
    cloud_.writeGlobalAndTruckDataToServer(Identity::saveId(), AlwaysAliveScript::instance->CurrentTruckIndex,
                                           [this](const SyncResult& result) { written(result); });
}

void LoginServerReadWriteController::InitPanelOpenBalance() {
    if (takesSnapshots()) beforeOpen_.take();
}

void LoginServerReadWriteController::InitPanelCloseBalance(const std::string& FromPanel, bool ForceFullyUpdateData) {
    if (!takesSnapshots()) return;
    afterClose_.take();
    // Equal snapshots write nothing: 500 at opening and 500 at closing returns here, 500 and 450
    // goes on. Force skips the comparison.
    if (afterClose_ == beforeOpen_ && !ForceFullyUpdateData) return;
    // Upgrades are stored per truck, so this button needs the truck written along with the global
    // values.
    if (FromPanel == PanelSnapshots::UpgradeContinueButtonPress)
        UpgradeScreen_WriteToServerCall();
    else
        writeGlobalData();
}

void LoginServerReadWriteController::writeGlobalData() {
    if (documents())
        cloud_.WriteGlobalDataToServer(Identity::saveId(), [this](const SyncResult& result) { written(result); });
}

void LoginServerReadWriteController::written(const SyncResult& result) {
    logWrite(result);
    isBehind_ = result.isBehind;
    catchUp();
}

/// What the write has left out, such as the balances after a purchase, must not wait for the next start.
void LoginServerReadWriteController::catchUp() {
    // The order of the conditions matters: off the map the flag isn't cleared, so a later scene
    // load can still start the sync. Clearing it here keeps one write from causing two syncs.
    if (isOnMap() && std::exchange(isBehind_, false)) syncInBackground();
}

// ---- the one-device check

void LoginServerReadWriteController::WriteDeviceIDOnServer(const std::string& userId) {
    connect();
    cloud_.WriteDeviceID(userId);
}

void LoginServerReadWriteController::WriteDeviceId_And_DoFullSyncOnSignIn(const std::string& userId) {
    // This return must come before the overlay is shown, because the overlay is closed by the
    // callback of the sync.
    if (userId.empty() || InternetConnection::isStoreOff()) return;
    // The claim goes out before the sync, whose device check might otherwise stop at another
    // device's id.
    WriteDeviceIDOnServer(userId);
    if (AdsMaster::instance) AdsMaster::instance->OnAdLoadingScreen(AdsMaster::Loading);
    DoFullSyncReadAllWriteAll(userId);
}

// ---- deleting

void LoginServerReadWriteController::DeleteMyDataCall(Done done) {
    connect();
    // done is called unchecked, so it must not be empty.
    cloud_.DeleteUserAllData(Identity::saveId(),
                             [done = std::move(done)](const SyncResult& result) { done(bool(result)); });
}

}  // namespace vantorel
