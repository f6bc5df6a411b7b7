/*
 * Brings truck packs to the device and looks up assets in them. queueTruck chains a routine for
 * each download behind the last one, and callers watch the Transfer they share with it. PackCache
 * fetches the pack, and its installed signal leads to recordDownload, which updates the stored
 * records. Asset lookups go through findInPack, which fetches a missing pack directly, outside the
 * truck queue. startPacks has to run first, as it connects the signal and provides TruckPacks.
 */
#include "leveldata/content/asset_bundle_downloader.h"

#include "core/diagnostics/debug_class.h"
#include "core/online/url.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/store/my_db.h"
#include "engine/assets/asset_search.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/truck_update_check.h"
#include "leveldata/truck_downloads.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {
namespace {

// Widens what TruckPacks counts as local by the cached packs, and sends download requests through
// the truck queue.
class DownloadedTruckPacks : public TruckPacks {
    bool isPublished(int truck) const override {
        return IsAvailableInLocal(truck) || state<PackCache>().published(AssetBundleDownloader::packName(truck));
    }
    bool IsAvailableInLocal(int truck) const override {
        return TruckPacks::IsAvailableInLocal(truck) || AssetBundleDownloader::IsAvailableInLocal(truck);
    }
    Answer<bool> DownloadTruck(int truck) override {
        // The callback holds a copy that shares its result with the returned Answer, so giving it
        // there answers the caller.
        const Answer<bool> answer;
        AssetBundleDownloader::queueTruck(truck).then(
            lastingHost(), [answer](const TransferResult& result) { answer.give(bool(result)); });
        return answer;
    }
};

/// Runs for every pack that arrives, whoever asked for it.
void recordDownload(const std::string& pack) {
    // A pack that belongs to no truck, such as "buildevent", passes through the loop without
    // effect.
    for (int truck = 1; truck <= state<TrucksLevelMaintain>().TruckLength(); truck++) {
        if (pack != AssetBundleDownloader::packName(truck)) continue;
        // isReady reads this record, so it has to be set before truckDownloaded is raised.
        // Otherwise a listener could still find the truck not ready.
        TruckDownloads::SetNewTruck_Bundle_Download_OnCurrentVersion(truck);
        TruckUpdateCheck::storeCurrentVersion(truck);
        state<GameDataSave>().LoadData();  // adds new upgrades, which the player would otherwise pay for in vain
        state<GameDataSave>().GetUpgradeData(truck);  // creates the record of a truck that isn't reached yet
        state<AssetBundleDownloader>().truckDownloaded.raise(truck);
    }
}

}  // namespace

GamePlatforms AssetBundleDownloader::CurretGamePlatform() {
    return platform().system == Platform::System::iOS ? GamePlatforms::iPhone : GamePlatforms::Android;
}

std::string AssetBundleDownloader::platformBase() {
    return CurretGamePlatform() == GamePlatforms::iPhone ? IosUrl() : AndroidUrl();
}

std::string AssetBundleDownloader::GetURL(int TruckIndex) {
    return state<AssetBundleDownloader>().url = platformBase() + packName(TruckIndex);
}

bool AssetBundleDownloader::IsAvailableInLocal(int truckindex) { return state<PackCache>().has(packName(truckindex)); }

bool AssetBundleDownloader::isReady(int truck) {
    // With IsLoadBundleFromLocal set, a local truck is ready whatever version downloaded it.
    return service<TruckPacks>().IsAvailableInLocal(truck) &&
           (IsLoadBundleFromLocal.get() || TruckDownloads::IsNewTruck_Bundle_Download_OnCurrentVersion(truck));
}

std::vector<int> AssetBundleDownloader::missingTrucks() {
    std::vector<int> trucks;
    for (int truck = 1; truck <= state<TrucksLevelMaintain>().TruckLength(); truck++)
        if (service<TruckPacks>().isPublished(truck) && !isReady(truck)) trucks.push_back(truck);
    return trucks;
}

Transfer AssetBundleDownloader::queueTruck(int truck) {
    auto& self = state<AssetBundleDownloader>();
    // An entry still on its way is left alone, so two requests for truck 7 share one download. A
    // finished entry, failed or not, makes way for a new Transfer, which lets a failed truck be
    // tried again.
    const auto [entry, isFirst] = self.transfers_.try_emplace(truck);
    if (isFirst || entry->second.done()) {
        entry->second = Transfer();
        // The new routine awaits the one that was last and then takes its place. If truck 3 is
        // queued before truck 7, the routine of 7 waits for that of 3.
        self.lastInQueue_ = self.downloadInTurn(truck, entry->second, self.lastInQueue_);
    }
    return entry->second;
}

Routine AssetBundleDownloader::downloadInTurn(int truck, Transfer transfer, Routine previous) {
    co_await previous;
    co_await until([this] { return gameClock().realTime >= DownloadTruckNextCheck; });
    // The transfer may have been ended while it waited in the queue. Leaving here lets the next
    // truck move up without a further delay.
    if (transfer.done()) co_return;
    // Counts from the start of the download. One that runs from 10.0 to 10.3 holds the next back
    // until 11.0, while one that takes five seconds adds no wait.
    DownloadTruckNextCheck = gameClock().realTime + 1;
    CurrentDownloadingTruck = truck;
    DebugClass::DebugNormalMessage("DownloadTruck" + std::to_string(truck));

    const Transfer pack = state<PackCache>().download(packName(truck));
    // The condition also does work at each check: it passes an abort on to the pack, and the
    // pack's progress back to the callers. Even after an abort it waits until the pack is done, so
    // that two trucks never overlap in the queue.
    co_await until([&] {
        if (transfer.done()) pack.abort();
        transfer.setProgress(pack.progress());
        return pack.done();
    });
    // Reached after a failure as well; the result given to finish tells the difference.
    CurrentDownloadingTruck = 0;
    DebugClass::DebugNormalMessage("Truck-" + std::to_string(truck) + " Download completed");
    transfer.finish(pack.result());
}

TransferError AssetBundleDownloader::lastErrorOf(int truck) {
    const auto& transfers = state<AssetBundleDownloader>().transfers_;
    const auto found = transfers.find(truck);
    // A truck that was never queued or is still on its way gives None, so a new attempt hides the
    // previous error until it ends.
    return found != transfers.end() && found->second.done() ? found->second.result().error : TransferError::None;
}

Routine AssetBundleDownloader::DownloadTruck(int TruckIndex, Ref<Image> fillImage,
                                             std::function<void(float)> Progresscallback,
                                             std::function<void(bool)> callback) {
    const Transfer transfer = queueTruck(TruckIndex);
    while (true) {
        // Progress is reported before the check for the end, so the last value is shown even if
        // the transfer was already done on entry.
        if (fillImage) fillImage->amount = transfer.progress();
        if (Progresscallback) Progresscallback(transfer.progress());
        if (transfer.done()) break;
        co_await nextFrame();
    }
    if (callback) callback(bool(transfer.result()));
}

Routine AssetBundleDownloader::LoadFromCacheTruck(int TruckIndex, Loaded<ObjectTemplate> callback) {
    // For truck 7 this looks for "templates/kitchens/truck_7" in the pack, since
    // TestDownLoadFromCache adds the folder for templates.
    return TestDownLoadFromCache<ObjectTemplate>(
        GetURL(TruckIndex), "kitchens/truck_" + std::to_string(TruckIndex),
        [TruckIndex, callback = std::move(callback)](const auto* truck) {
            DebugClass::DebugNormalMessage("LoadeFromCachetruck=> " + std::to_string(TruckIndex));
            callback(truck);
        });
}

Routine AssetBundleDownloader::LoadFromCacheTruckUpgrades(int TruckIndex, Loaded<TruckMenu> callback) {
    // Only makes sure that the pack has the menu, which TruckMenu then loads by the truck's
    // number.
    const bool exists = co_await findInPack(GetURL(TruckIndex), "data/menus/truck_" + std::to_string(TruckIndex));
    callback(exists ? TruckMenu::Load(TruckIndex) : nullptr);
}

Answer<bool> AssetBundleDownloader::findInPack(const std::string& url, const std::string& name) {
    DebugClass::DebugNormalMessage("TestDownLoadFromCache assetName " + name + " from url=> " + url);
    const Answer<bool> answer;
    // Captures by copy, because the routine may go on after this method has returned and the
    // caller's strings are gone.
    run(lastingHost(), [=]() -> Routine {
        const std::string pack = packAt(url);
        if (state<PackCache>().has(pack))
            DebugClass::DebugNormalMessage(name + " Already Loaded TestDownLoadFromCache - " + pack);
        else if (const TransferResult result = co_await state<PackCache>().download(pack))
            DebugClass::DebugNormalMessage("Downloading done...asset:" + name + "  , from =>url:" + url);
        else if (result.error == TransferError::Connection)
            DebugClass::DebugNormalMessage("ConnectionError");
        // The outcome of the download is only logged above; what the pack holds decides. Without a
        // root the answer is false, so a failed download still gets a reply.
        const AssetSearch::Root root = state<AssetSearch>().pack(pack);
        answer.give(root && (root->has(name + ".xml") || root->has(name + ".json")));
    });
    return answer;
}

void startPacks() {
    // This only writes to the log. Cached packs are mounted all the same.
    if (!isContentLocal() && !isPrivateAddress(contentUrl("")))
        log("Nothing can be downloaded: content.base has to begin with https://, unless the server is on this "
            "computer.");
    state<PackCache>().mountAll();
    state<PackCache>().installed.listen(recordDownload);
    MyDB::wasReset().listen([] { state<PackCache>().clear(); });
    provide<TruckPacks>(std::make_unique<DownloadedTruckPacks>());
}

}  // namespace vantorel
