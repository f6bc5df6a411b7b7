/*
 * Keeps, for each level, the sub-level that the downloaded rows name as holder of the key. A truck
 * change leads to a load, from the server or else from the stored copy, and parse() fills the map
 * that keySubLevel() reads. Rows of different trucks share that one map, since it is keyed by
 * level alone.
 */
#include "leveldata/tuning/target_remote_config.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "engine/scene/world.h"
#include "leveldata/content/content_server.h"
#include "leveldata/tuning/tuning_rows.h"

namespace vantorel {

DEFINE_COMPONENT(TargetRemoteConfig)

void TargetRemoteConfig::onWake() {
    if (!firstStays(instance, *this)) return;
    GameDelegates::deleteUserDataInvoke().listen(*this, [this] { ClearAllData(); });
    AlwaysAliveScript::TruckIndexChanged().listen(*this, Raise_OnEventDataUpdate);
}

void TargetRemoteConfig::Raise_OnEventDataUpdate(int truck) {
    if (instance && LevelTargetsDownload.get()) instance->LoadSingleTrucksFromServer(truck);
}

void TargetRemoteConfig::LoadSingleTrucksFromServer(int truck) {
    truck = std::max(truck, 1);
    if (IsTruckLoaded(truck)) return;
    // The stored copy is read only when the server counts as unreachable at this moment. A
    // download that starts and then fails is logged and loads nothing.
    if (contentServer().isReachable()) {
        file.download(*this, truck, [this, truck](const std::string& text) {
            DebugClass::DebugNormalMessage("UrlData: " + text);
            parse(truck, text);
        });
    } else if (const std::string* stored = file.GetJson(truck)) {
        parse(truck, std::string(*stored));  // a copy, because parse() writes the save
    }
}

void TargetRemoteConfig::parse(int truck, const std::string& text) {
    try {
        // readRows converts the whole list before the loop starts, so a malformed row throws
        // before any key has moved.
        for (const auto& row : readRows<Azure::Target>(Data::fromJson(text))) {
            // Only a cell of exactly "true" counts. A null cell or another text means no key.
            const bool hasKey = cellValue<bool>(row.Key.value_or("")).value_or(false);
            const bool canBeWon = row.SubLevel >= 1 && row.SubLevel <= TruckData::SubLevels;
            // If two rows give the same level a key, the later one wins.
            if (hasKey && canBeWon) gameKeys[row.GlobleLevel] = row.SubLevel;
        }
        // Marked only after success, so a truck whose file failed to parse can be requested again.
        LoadedTrucks.insert(truck);
        file.SaveJson(truck, text);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(file.ServerUrl(truck) + ": " + error.what());
        file.DeleteJson(truck);
    }
}

void TargetRemoteConfig::ClearAllData() {
    // Both go together: a truck still marked as loaded would not be read again, and its keys would
    // stay missing.
    LoadedTrucks.clear();
    gameKeys.clear();
}

std::optional<int> TargetRemoteConfig::keySubLevel(int level) {
    if (!instance || !instance->gameKeys.contains(level)) return {};
    return instance->gameKeys.at(level);
}

}  // namespace vantorel
