/*
 * Compares the player's stars with the list of mini-game packs, downloads the due packs that are
 * not cached, and loads the cached ones into MinigameDataHelper. Downloading and loading share
 * request and addMinigamesOf, but skip different packs: the first those in downloadedAssetBundles,
 * the second those in loadedAssetBundles. GatherDownloadedResourceInfo has to run before
 * IsDownloaded or the download lists say anything about the cache. A non-null
 * bundleDownloadProcess marks a running download, and bundlesLoadCoroutine a running load.
 */
#include "engagement/minigames/minigame_asset_bundle_downloader.h"

#include <algorithm>
#include <utility>

#include "core/online/internet.h"
#include "core/progress/game_data_save.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engine/assets/resource.h"
#include "leveldata/content/common_download_popups.h"
#include "leveldata/content/pack_cache.h"
#include "progression/downloads/settings_download_all_truck.h"
#include "ui/language/localization.h"
#include "ui/popups/common_loading_object.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

void showSpinner(bool shown) {
    if (CommonLoadingObject::Instance) CommonLoadingObject::Instance->SetLoading(shown);
}

}  // namespace

MiniGameAssetBundleDownloader::MiniGameAssetBundleDownloader()
    : miniGameLevelBundleData(resource<MiniGameLevelBundleData>("Minigame/Packs")) {}

void MiniGameAssetBundleDownloader::GatherDownloadedResourceInfo() {
    // With the mini-games off, the list keeps its old content instead of being emptied.
    if (IsMiniGameOff.get()) return;
    downloadedAssetBundles.clear();
    for (const MiniGameLevelBundleDataInfo& pack : miniGameLevelBundleData.miniGameLevelBundleDataInfos)
        if (BundleDownloadManager::IsLocallyCached(GetBundleURL(pack.bundleName)))
            downloadedAssetBundles.push_back(pack.bundleName);
}

void MiniGameAssetBundleDownloader::reset() {
    downloadedAssetBundles.clear();
    loadedAssetBundles.clear();
}

// Keeps the order of the pack data. A pack becomes due at the smaller of its two levels and stays
// due: with 20 and 40, it is left out at 19 stars, and included at 25 and at 50.
auto MiniGameAssetBundleDownloader::duePacksExcept(const Names& present) const -> Names {
    const int stars = state<GameDataSave>().GetTotalStars();
    Names names;
    for (const MiniGameLevelBundleDataInfo& pack : miniGameLevelBundleData.miniGameLevelBundleDataInfos)
        if (pack.isDue(stars) && std::ranges::count(present, pack.bundleName) == 0) names.push_back(pack.bundleName);
    return names;
}

auto MiniGameAssetBundleDownloader::GetDownloadableBundlesUrls() const -> Names {
    Names urls = GetDownloadableBundlesNames();
    std::ranges::transform(urls, urls.begin(), GetBundleURL);
    return urls;
}

// Both callers test the result for null before they wait on it, and addMinigamesOf counts null as
// a failure.
auto MiniGameAssetBundleDownloader::request(const std::string& name) -> Process {
    return state<BundleDownloadManager>().CheckForDownloadFromURL<MiniGameMetaData>(GetBundleURL(name), name);
}

/// Returns false when the process has failed. A pack that can't be read is deleted, so that it is offered again.
bool MiniGameAssetBundleDownloader::addMinigamesOf(const Process& process) {
    if (!process) return false;
    const MiniGameMetaData* pack = process->bundleLoadResult;
    if (pack)
        state<MinigameDataHelper>().AddBundleMiniGames(pack->MiniGameMetaDataInfos);
    else if (BundleDownloadManager::IsLocallyCached(process->downloadURL))
        state<PackCache>().remove(packAt(process->downloadURL));
    // The cache may just have gained or lost a pack. Without a new look, IsDownloaded would go on
    // counting a deleted pack as present.
    GatherDownloadedResourceInfo();
    return pack != nullptr;
}

// ---- downloading

void MiniGameAssetBundleDownloader::CheckForAssetBundleDownloads() {
    if (IsMinigameIsDownloading())
        return ToastMessageController::ShowToastMessage("Downloading Mini Games.\nPlease Wait...");
    if (SettingsDownloadAllTruck::IsDownloadingAllTruck())
        return ToastMessageController::ShowToastMessage("Downloading All Trucks.\nPlease Wait...");
    if (!contentServer().isReachable()) return state<InternetConnection>().OpenNoInternetConnectionPanel();

    CommonDownloadPopUpController& question = *CommonDownloadPopUpController::instance;
    question.ShowConfimationPopUp(GetLocalizedString("Are you sure? You want to Download All Mini Games!"),
                                  [this] { OnDownloadConfirmation(); });
    BundleDownloadManager::GetFileSize(question, GetDownloadableBundlesUrls(), OnDownloadSizeFetched);
}

void MiniGameAssetBundleDownloader::OnDownloadSizeFetched(float megabytes) {
    if (auto* question = builtPopup<CommonDownloadPopUpController>())
        question->OnDownloadSizeSet(downloadSizeText(megabytes));
}

void MiniGameAssetBundleDownloader::OnDownloadConfirmation() {
    // Tested again because things may have changed while the question was open. A second run would
    // overwrite the process that the first one is polling.
    if (!IsMiniGameOff.get() && !IsMinigameIsDownloading()) AssetBundleDownloadCoroutine();
}

Routine MiniGameAssetBundleDownloader::AssetBundleDownloadCoroutine() {
    if (CommonDownloadingProgressView::Instance) CommonDownloadingProgressView::Instance->OnShowPanel();
    GatherDownloadedResourceInfo();
    // A fixed copy, because addMinigamesOf rebuilds downloadedAssetBundles in each round. The
    // index and the total must not shift under the progress bar.
    const Names names = GetDownloadableBundlesNames();
    const int total = int(names.size());
    for (int i = 0; i < total; i++) {
        bundleDownloadProcess = request(names[size_t(i)]);
        // Polls once a frame instead of awaiting the routine, so that the bar can move during a
        // pack.
        while (bundleDownloadProcess && !bundleDownloadProcess->isDone) {
            OnSetBundleDownloadProgress(i, total, bundleDownloadProcess->progress);
            co_await nextFrame();
        }
        // The member is cleared before the result is judged, so no exit from the loop leaves a
        // download marked as running. The pack's name does not enter loadedAssetBundles, so the
        // next load requests it again, and AddBundleMiniGames skips the ids it has.
        if (!addMinigamesOf(std::exchange(bundleDownloadProcess, nullptr))) {
            if (auto* view = builtPopup<CommonDownloadingProgressView>()) view->OnHidePanel();
            state<InternetConnection>().OpenNoInternetConnectionPanel();
            co_return;
        }
    }
    // Also right when nothing was missing: a total of 0 gives 100 percent.
    OnSetBundleDownloadProgress(total - 1, total, 1);
}

void MiniGameAssetBundleDownloader::OnSetBundleDownloadProgress(int currentBundle, int totalBundles, float progress) {
    // Each pack has an equal share, whatever its size. With the second of four packs half done,
    // this is 100 * (1 + 0.5) / 4 = 37.5.
    const float percent =
        totalBundles > 0 ? 100 * (float(currentBundle) + clamp01(progress)) / float(totalBundles) : 100;
    if (auto* view = builtPopup<CommonDownloadingProgressView>()) view->OnSetProgress(percent);
}

// ---- loading from the cache

void MiniGameAssetBundleDownloader::CheckForNewBundlesToLoad(std::function<void()> actionToCallOnBundlesLoaded) {
    // The callback of a refused call is dropped, not kept for later.
    if (IsMiniGameOff.get() || bundlesLoadCoroutine.running()) return;
    bundlesLoadCoroutine = CachedBundlesLoadCoroutine(std::move(actionToCallOnBundlesLoaded));
}

Routine MiniGameAssetBundleDownloader::CachedBundlesLoadCoroutine(std::function<void()> actionToCallOnLoadComplete) {
    const Names names = GetLoadableBundlesNames();
    if (!names.empty()) showSpinner(true);
    for (const std::string& name : names) {
        const Process process = request(name);
        if (process) co_await process->routine;
        // A failed pack is not noted as loaded, so a later call tries it again. Unlike the
        // download, the loop goes on with the remaining packs.
        if (addMinigamesOf(process))
            loadedAssetBundles.push_back(name);
        else
            ToastMessageController::ShowToastMessage("Something went wrong with Download!\nPlease try again later!");
    }
    if (!names.empty()) showSpinner(false);
    // Runs even when packs failed or there was nothing to load, so the caller can go on with what
    // is there.
    if (actionToCallOnLoadComplete) actionToCallOnLoadComplete();
}

}  // namespace vantorel
