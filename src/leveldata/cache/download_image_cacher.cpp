/*
 * Serves picture requests from a queue that a limited number of worker routines empty. Each worker
 * tries the cached file first, downloads only if that yields no picture, and then hands the result
 * to the request's callback.
 */
#include "leveldata/cache/download_image_cacher.h"

#include <algorithm>
#include <utility>

#include "engine/assets/bitmaps.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

DEFINE_COMPONENT(DownloadImageCacher)

void DownloadImageCacher::onWake() { firstWins(Instance, *this); }

void DownloadImageCacher::OnStartDownloadImage(std::string url, Callback callback, std::string folderName) {
    waiting_.push_back({std::move(url), std::move(folderName), std::move(callback)});
    // A limit of zero or less still allows one worker, or the queue would never move. When the
    // limit is reached, a running worker picks the request up later.
    if (workers_ < std::max(1, maxDownloadProcessCount)) work();
}

/// Loads the waiting pictures one after another.
Routine DownloadImageCacher::work() {
    workers_++;
    while (!waiting_.empty()) {
        // Leaves the queue before the first co_await, so that another worker can't take the same
        // request.
        const LoadImageProcess process = std::move(waiting_.front());
        waiting_.pop_front();
        const std::string& url = process.imageURLPath;
        PictureName picture = co_await state<Bitmaps>().add(readCache(url, process.folderName), LongestSide);
        if (picture.empty()) {
            const TransferResult download = co_await contentServer().getText(url, LargestFile);
            if (download) picture = co_await state<Bitmaps>().add(download.text, LongestSide);
            // Only bytes that became a picture are stored, so a downloaded error page isn't kept
            // as one.
            if (!picture.empty()) saveCache(url, process.folderName, download.text);
        }
        guard("a downloaded picture's callback", [&] { process.callback({url, !picture.empty(), picture}); });
    }
    // Without this, finished workers would still count against the limit and later requests would
    // wait forever.
    workers_--;
}

}  // namespace vantorel
