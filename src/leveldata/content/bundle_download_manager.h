// Downloads a pack by its address, and reads one record from it:
//
//     const auto process = state<BundleDownloadManager>().CheckForDownloadFromURL<Boards>(url, "boards");
//     if (!process) co_return;  // offline
//     co_await process->routine;
//     if (process->bundleLoadResult) use(*process->bundleLoadResult);
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "leveldata/content/asset_bundle_downloader.h"

namespace vantorel {

ENUM(DownloadProcessState, NONE = 0, DOWNLOADING = 1, FAILED = 2, SUCCESS = 3)

/// The part of a process that does not depend on the type of its record.
struct DownloadProcess {
    std::string downloadURL, assetName;
    DownloadProcessState downloadProcessState = DownloadProcessState::NONE;
    bool isDone = false;
    float progress = 0;                            // reaches 1 only with a success
    std::function<void(float)> onDownloadProgess;  // clear it before what it captures is destroyed
    Routine routine;

    void OnProgress(float value);
    void OnBundleDownloadProcessResultCallback(bool result);
};

template <class T>
struct URLBundleDownloadProcess : DownloadProcess {
    const T* bundleLoadResult = nullptr;  // valid as long as the Game; null unless the process succeeded
};

/// Get it with state<BundleDownloadManager>(). Any number of processes may run at once, also across scene changes.
class BundleDownloadManager : public Mortal {
public:
    /// Returns null when the address is empty, or the pack is neither cached nor within reach. A cached pack is not
    /// downloaded again. A pack without the record fails.
    template <class T>
    std::shared_ptr<URLBundleDownloadProcess<T>> CheckForDownloadFromURL(const std::string& Url,
                                                                         const std::string& assetName) {
        if (Url.empty() || !(IsLocallyCached(Url) || contentServer().isReachable())) return nullptr;
        const auto process = std::make_shared<URLBundleDownloadProcess<T>>();
        process->downloadURL = Url;
        process->assetName = assetName;
        process->routine = runProcess(process);
        return process;
    }

    static bool IsLocallyCached(const std::string& url);

    /// Passes the megabytes of one file, or their sum for several. A failed query counts as -1 byte.
    static void GetFileSize(const Mortal& owner, const std::string& url, std::function<void(float)> callback);
    static Routine GetFileSize(const Mortal& owner, std::vector<std::string> urls, std::function<void(float)> callback);

private:
    template <class T>
    Routine runProcess(std::shared_ptr<URLBundleDownloadProcess<T>> process) {
        process->downloadProcessState = DownloadProcessState::DOWNLOADING;
        if (!IsLocallyCached(process->downloadURL)) co_await download(process);
        if (IsLocallyCached(process->downloadURL))
            co_await AssetBundleDownloader::TestDownLoadFromCache<T>(
                process->downloadURL, process->assetName, [&](const T* asset) { process->bundleLoadResult = asset; });
        finish(*process, process->bundleLoadResult != nullptr);
    }
    Routine download(std::shared_ptr<DownloadProcess>);
    static void finish(DownloadProcess&, bool succeeded);
};

}  // namespace vantorel
