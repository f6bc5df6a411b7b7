/*
 * Keeps one stored version for each truck and compares it with the build's table, so an outdated
 * truck stays outdated until storeCurrentVersion writes the table's number or packs are read
 * locally.
 */
#include "leveldata/content/truck_update_check.h"

#include <string>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/truck_updates_data.h"

namespace vantorel {
namespace {

std::string versionKey(int truck) { return TruckUpdatesData::UpdateVersionString + std::to_string(truck); }

}  // namespace

bool TruckUpdateCheck::isOutdated(int truck) {
    return !IsLoadBundleFromLocal.get() && SPrefs::GetInt(versionKey(truck)) != TruckUpdatesData::versionOf(truck);
}

void TruckUpdateCheck::storeCurrentVersion(int truck) {
    SPrefs::SetInt(versionKey(truck), TruckUpdatesData::versionOf(truck));
}

bool TruckUpdateCheck::IsCurrentTruckUpdateAvailable() {
    const int truck = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    // Trucks up to number 2 are not reported here, whatever version is stored for them.
    return truck > 2 && isOutdated(truck);
}

}  // namespace vantorel
