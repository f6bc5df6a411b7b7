/*
 * Answers a request from the cached file, or downloads the text, stores it and passes it on. An
 * empty file counts as missing, so an empty text is downloaded each time.
 */
#include "leveldata/cache/download_text_cacher.h"

#include "engine/scene/world.h"
#include "leveldata/content/content_server.h"

namespace vantorel {

DEFINE_COMPONENT(DownloadTextCacher)

void DownloadTextCacher::onWake() { firstWins(Instance, *this); }

Routine DownloadTextCacher::OnStartDownloadText(std::string url, Callback callback, std::string folderName) {
    if (const std::string cached = readCache(url, folderName); !cached.empty()) {
        callback({true, cached});
        co_return;
    }
    const TransferResult download = co_await contentServer().getText(url);
    if (download) saveCache(url, folderName, download.text);
    // A failure is passed on too, so the caller isn't left waiting.
    callback({bool(download), download.text});
}

}  // namespace vantorel
