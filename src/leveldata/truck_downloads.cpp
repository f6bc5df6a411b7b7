/*
 * Remembers in the save which trucks one particular game version has already downloaded again. In
 * other versions nothing is looked up or saved.
 */
#include "leveldata/truck_downloads.h"

#include "core/platform.h"
#include "core/store/sprefs.h"

namespace vantorel {
namespace {

bool isDownloadedAnew(int truck) {
    return truck > TruckDownloads::TrucksAvailableInLocal &&
           platform().appVersion == TruckDownloads::ForceFullyTruckUpdateVersion;
}
// The key holds both the truck and the version: for truck 7 it ends in "7_1.7.1", so trucks don't
// share a flag.
std::string downloadedAnew(int truck) {
    return TruckDownloads::ForceFullyTruck_ + std::to_string(truck) + "_" +
           TruckDownloads::ForceFullyTruckUpdateVersion;
}

}  // namespace

bool TruckDownloads::IsNewTruck_Bundle_Download_OnCurrentVersion(int truck) {
    return !isDownloadedAnew(truck) || SPrefs::HasKey(downloadedAnew(truck));
}

void TruckDownloads::SetNewTruck_Bundle_Download_OnCurrentVersion(int truck) {
    if (isDownloadedAnew(truck)) SPrefs::SetBool(downloadedAnew(truck), true);
}

}  // namespace vantorel
