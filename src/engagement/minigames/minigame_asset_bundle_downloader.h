// Downloads the packs of mini-games that are due, and loads the cached ones into MinigameDataHelper.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engagement/minigames/minigame_data.h"
#include "leveldata/content/bundle_download_manager.h"

namespace vantorel {

/// Get it with state<MiniGameAssetBundleDownloader>(). While IsMiniGameOff is set it downloads and loads nothing.
class MiniGameAssetBundleDownloader : public Mortal {
public:
    using Process = std::shared_ptr<URLBundleDownloadProcess<MiniGameMetaData>>;
    using Names = std::vector<std::string>;

    MiniGameAssetBundleDownloader();

    MiniGameLevelBundleData miniGameLevelBundleData;

    static std::string GetBundleURL(const std::string& bundleName) { return contentUrl(bundleName); }

    /// Notes which packs are cached.
    void GatherDownloadedResourceInfo();
    /// Forgets what was gathered and loaded. Call it when the packs were deleted.
    void reset();
    Names GetDownloadableBundlesNames() const { return duePacksExcept(downloadedAssetBundles); }
    Names GetDownloadableBundlesUrls() const;
    Names GetLoadableBundlesNames() const { return duePacksExcept(loadedAssetBundles); }
    bool IsDownloaded() const { return GetDownloadableBundlesNames().empty(); }

    /// Asks the player whether to download the missing packs, or says why that isn't possible now.
    void CheckForAssetBundleDownloads();
    static void OnDownloadSizeFetched(float megabytes);
    void OnDownloadConfirmation();
    static void OnSetBundleDownloadProgress(int currentBundle, int totalBundles, float progress);
    bool IsMinigameIsDownloading() const { return bundleDownloadProcess != nullptr; }

    /// Loads the due packs that are not loaded yet, and then calls back. A call during a load does nothing.
    void CheckForNewBundlesToLoad(std::function<void()> actionToCallOnBundlesLoaded);

private:
    Names duePacksExcept(const Names&) const;
    static Process request(const std::string& name);
    bool addMinigamesOf(const Process&);
    Routine AssetBundleDownloadCoroutine();
    Routine CachedBundlesLoadCoroutine(std::function<void()> actionToCallOnLoadComplete);

    Names downloadedAssetBundles, loadedAssetBundles;
    Process bundleDownloadProcess;
    Routine bundlesLoadCoroutine;
};

}  // namespace vantorel
