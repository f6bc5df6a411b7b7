// Downloads the packs of trucks, and loads named assets from packs.
//
//     co_await AssetBundleDownloader::DownloadTruck(7, filler, {}, [this](bool arrived) { showResult(arrived); });
//
// Await these routines from a routine of the callbacks' owner, so that they stop with it. A download goes on even then.
// Each routine calls its callback exactly once, also after a failure.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/assets/resource.h"
#include "engine/base/signal.h"
#include "engine/ui/image.h"
#include "leveldata/content/content_server.h"
#include "leveldata/truck_menu.h"

namespace vantorel {

ENUM(GamePlatforms, Android, iPhone, WindowsEditor, MacEditor)

/// The type of a pack's asset that is an object. Pass its name to create().
struct ObjectTemplate {
    std::string name;
};

/// The data members are in state<AssetBundleDownloader>().
class AssetBundleDownloader : public Mortal {
public:
    /// Receives null when the pack cannot be had or lacks the asset.
    template <class T>
    using Loaded = std::function<void(const T*)>;

    std::string url;                    // the last result of GetURL
    int CurrentDownloadingTruck = 0;    // 0 between downloads
    double DownloadTruckNextCheck = 0;  // the real time before which no download starts
    Signal<int> truckDownloaded;        // raised after the truck's records are stored

    static std::string AndroidUrl() { return AssetBundleLink::GetAndroidBundleLink(); }
    static std::string IosUrl() { return AssetBundleLink::GetiOSBundleLink(); }
    static GamePlatforms CurretGamePlatform();

    static std::string packName(int truck) { return "truck" + std::to_string(truck); }
    static std::string GetURL(int TruckIndex);
    /// True when the truck's pack is cached. Built-in trucks have none.
    static bool IsAvailableInLocal(int truckindex);
    /// True when the truck is built in, or cached and was downloaded by a version of the game that still accepts it.
    static bool isReady(int truck);
    /// Returns the published trucks that are not ready, in order.
    static std::vector<int> missingTrucks();

    /// Queues the download of a truck, or returns the transfer that is already on its way. Trucks download one at a
    /// time, and start at least a second apart.
    static Transfer queueTruck(int truck);
    static Routine DownloadTruck(int TruckIndex, Ref<Image> fillImage = {},
                                 std::function<void(float)> Progresscallback = {},
                                 std::function<void(bool)> callback = {});
    /// Returns why the truck's latest download failed.
    static TransferError lastErrorOf(int truck);

    static Routine LoadFromCacheTruck(int TruckIndex, Loaded<ObjectTemplate> callback);
    static Routine LoadFromCacheTruckUpgrades(int TruckIndex, Loaded<TruckMenu> callback);
    template <class T>
    static Routine LoadFromCacheBuildEvent(std::string path, Loaded<T> callback) {
        return TestDownLoadFromCache<T>(platformBase() + "buildevent", std::move(path), std::move(callback));
    }
    /// Loads a template, or a record as resource() does. A pack that is not cached is downloaded first.
    template <class T>
    static Routine TestDownLoadFromCache(std::string url, std::string assetName, Loaded<T> callback) {
        constexpr bool isTemplate = std::is_same_v<T, ObjectTemplate>;
        const bool exists = co_await findInPack(url, (isTemplate ? "templates/" : "data/") + assetName);
        if constexpr (isTemplate) {
            const ObjectTemplate asset{assetName};
            callback(exists ? &asset : nullptr);
        } else {
            const T* asset = nullptr;
            if (exists) guard("a pack's record", [&] { asset = &resource<T>(assetName); });
            callback(asset);
        }
    }

private:
    static std::string platformBase();
    /// Answers whether the pack has an XML or JSON file of this name.
    static Answer<bool> findInPack(const std::string& url, const std::string& name);
    Routine downloadInTurn(int truck, Transfer, Routine previous);

    std::map<int, Transfer> transfers_;
    Routine lastInQueue_;
};

/// Mounts the cached packs, and provides TruckPacks.
void startPacks();

}  // namespace vantorel
