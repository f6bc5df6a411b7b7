/*
 * Holds the steps of a pack's download that don't depend on the type of its record, and adds up
 * file sizes. runProcess calls download if the pack isn't cached, reads the record and ends with
 * finish, which sets the final state.
 */
#include "leveldata/content/bundle_download_manager.h"

#include <utility>

#include "core/diagnostics/debug_class.h"
#include "leveldata/content/my_asset_bundle_file_size.h"
#include "leveldata/content/pack_cache.h"

namespace vantorel {

void DownloadProcess::OnProgress(float value) {
    // Stored before the callback runs, so a callback that reads the process sees the new value.
    progress = value;
    if (onDownloadProgess) guard("a download's progress callback", [&] { onDownloadProgess(value); });
}

void DownloadProcess::OnBundleDownloadProcessResultCallback(bool result) {
    downloadProcessState = result ? DownloadProcessState::SUCCESS : DownloadProcessState::FAILED;
}

bool BundleDownloadManager::IsLocallyCached(const std::string& url) { return state<PackCache>().has(packAt(url)); }

void BundleDownloadManager::GetFileSize(const Mortal& owner, const std::string& url,
                                        std::function<void(float)> callback) {
    GetFileSize(owner, std::vector{url}, std::move(callback));
}

Routine BundleDownloadManager::GetFileSize(const Mortal&, std::vector<std::string> urls,
                                           std::function<void(float)> callback) {
    std::vector<Transfer> queries;
    queries.reserve(urls.size());
    // Starts every query before the first is awaited, so that none has to wait for the one before
    // it.
    for (const std::string& url : urls) queries.push_back(contentServer().getSize(url));
    int64_t bytes = 0;
    for (const Transfer& query : queries) bytes += (co_await query).size;
    callback(megabytes(bytes));
}

Routine BundleDownloadManager::download(std::shared_ptr<DownloadProcess> process) {
    const Transfer transfer = state<PackCache>().download(packAt(process->downloadURL));
    // Success isn't decided here: runProcess looks in the cache again afterwards. The end of the
    // transfer isn't reported either, because the record may still be lacking.
    while (!transfer.done()) {
        process->OnProgress(transfer.progress());
        co_await nextFrame();
    }
}

void BundleDownloadManager::finish(DownloadProcess& process, bool succeeded) {
    if (succeeded) {
        process.OnProgress(1);
        DebugClass::DebugNormalMessage("DownloadURLBundle sucess");
    } else {
        DebugClass::DebugErrorMessage("DownloadURLBundle ==>  Failed to download!, Please check your connection !!");
    }
    process.OnBundleDownloadProcessResultCallback(succeeded);
    // Set last, so that code which polls isDone finds the final state and progress in place.
    process.isDone = true;
}

}  // namespace vantorel
