/*
 * Backs the cloud save's device interface with the running game: values go through SPrefs, and the
 * other answers come from the identity, Firebase, level and truck services. After values have been
 * written, reload makes the classes that cache progress pick them up. The one state kept here is
 * the answer for the next flush of the save files, which the constructor's listener gives.
 */
#include "accounts/cloud_save/game_sync_device.h"

#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/crashlytics_initializer.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/store/save_files.h"
#include "core/store/sprefs.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/keys_of_active_truck.h"
#include "progression/lives/heart_refill_timer.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {

GameSyncDevice::GameSyncDevice() {
    // A fresh answer goes in before the old one is given, so a waiter that calls untilSaved again
    // at once waits for the following flush.
    state<SaveFiles>().flushed.listen(*this, [this] { std::exchange(nextFlush_, {}).give(true); });
}

std::optional<int> GameSyncDevice::number(const std::string& key) const {
    return SPrefs::HasKey(key) ? std::optional(SPrefs::GetInt(key)) : std::nullopt;
}
std::optional<std::string> GameSyncDevice::text(const std::string& key) const {
    return SPrefs::HasKey(key) ? std::optional(SPrefs::GetString(key)) : std::nullopt;
}
void GameSyncDevice::setNumber(const std::string& key, int value) { SPrefs::SetInt(key, value); }
void GameSyncDevice::setText(const std::string& key, const std::string& value) { SPrefs::SetString(key, value); }

std::string GameSyncDevice::deviceId() const { return platform().deviceId; }

// Only a failed Firebase start counts as offline besides the store being off, so true doesn't
// prove a connection.
bool GameSyncDevice::isOnline() const {
    return !InternetConnection::isStoreOff() &&
           state<FirebaseCommonInitilizer>().IsInitSuccess != FirebaseCommonInitilizer::Failed;
}

Documents* GameSyncDevice::db() { return documents(); }

bool GameSyncDevice::isLevelRunning() const { return Sceneloader::instance && Sceneloader::instance->isInLevel(); }

bool GameSyncDevice::isAccountsSave(const std::string& saveId) const {
    return Identity::isSignedIn() && Identity::saveId() == saveId;
}

Answer<bool> GameSyncDevice::untilSaved() { return nextFlush_; }

void GameSyncDevice::reload() {
    // The reloads come before the signals, so that listeners read the new values.
    state<GameDataSave>().LoadData();
    state<KeysOfActiveTruck>().LoadKeysData();
    state<HeartRefillTimer>().changed.raise();
    state<CloudSaveMerged>().raise();
}

void GameSyncDevice::reportProblem(const std::string& text) {
    CrashlyticsInitializer::ReportCaughtException(DataError(text));
}

const TruckTable& GameSyncDevice::trucks() const { return service<TruckTable>(); }
int GameSyncDevice::keySubLevel(int level) const { return GameKeys::keySubLevel(level); }

}  // namespace vantorel
