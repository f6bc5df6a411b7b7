/*
 * Asks for pack sizes through the content server and hands them to callbacks, in bytes or
 * megabytes. The total is built one request at a time.
 */
#include "leveldata/content/my_asset_bundle_file_size.h"

#include <cmath>
#include <utility>

#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

// For example, 0.125 becomes 12.5, then 12, and returns 0.12.
float roundedSize(float megabytes) { return std::nearbyint(megabytes * 100) / 100; }

Routine MyAssetBundleFileSize::GetFileSize(const Mortal&, std::string url, std::function<void(int64_t)> resut) {
    const TransferResult answer = co_await contentServer().getSize(url);
    resut(answer.size);
}

Routine MyAssetBundleFileSize::GetSingleFileSize(const Mortal& owner, int TruckIndex,
                                                 std::function<void(float)> callback) {
    // A failure's -1 byte becomes -0.000001, which is still negative.
    return GetFileSize(owner, AssetBundleDownloader::GetURL(TruckIndex),
                       [callback = std::move(callback)](int64_t bytes) { callback(megabytes(bytes)); });
}

Routine MyAssetBundleFileSize::GetAllAreaSize(const Mortal& owner, std::function<void(float, int)> callback) {
    float total = 0;
    int count = 0;
    for (const int truck : AssetBundleDownloader::missingTrucks()) {
        // A failed size rounds to zero, so it adds nothing to the total but is counted. Capturing
        // locals by reference works because this routine waits for the callback.
        co_await GetSingleFileSize(owner, truck, [&](float size) { total += roundedSize(size); });
        callback(total, ++count);
    }
}

}  // namespace vantorel
