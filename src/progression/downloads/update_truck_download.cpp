/*
 * Switches a truck card's update button by the truck's number, and its marker by the version check
 * and the cache, while one flag hides both.
 */
#include "progression/downloads/update_truck_download.h"

#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/truck_update_check.h"
#include "leveldata/truck_downloads.h"

namespace vantorel {

DEFINE_COMPONENT(UpdateTruckDownload)

void UpdateTruckDownload::InitAll(int truck, bool IsHideDownloadButton) {
    truck_ = truck;
    // Trucks numbered up to TrucksAvailableInLocal don't get the button.
    UpdateButton->setActive(!IsHideDownloadButton && truck > TruckDownloads::TrucksAvailableInLocal);

    const bool isOutdated = TruckUpdateCheck::isOutdated(truck);
    const bool isCached = AssetBundleDownloader::IsAvailableInLocal(truck);
    UpdateAvailableObj->setActive(isOutdated && isCached && !IsHideDownloadButton);
    if (isOutdated && !isCached) TruckUpdateCheck::storeCurrentVersion(truck);  // a download gets this version
}

}  // namespace vantorel
