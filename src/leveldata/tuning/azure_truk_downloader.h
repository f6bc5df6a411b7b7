// Downloads each truck's tuning file once in a run, and stores a copy so that the tuning also works offline.
// It provides TruckTuning. See docs/tuning.md.
#pragma once
#include <functional>
#include <map>
#include <tuple>
#include <vector>

#include "engine/scene/component.h"
#include "leveldata/tuning/azure_truck_data.h"
#include "leveldata/tuning/truck_json_file.h"

namespace vantorel {

class AzureTrukDownloader : public Component {
    COMPONENT(AzureTrukDownloader)

    static inline Ref<AzureTrukDownloader> instance;
    static constexpr TruckJsonFile file{"_TruckData.json", "_TruckDataNewVersion"};

    bool IsServerLoaded(int truck) const { return ServerLoadedTrucks.contains(truck); }
    bool IsLocallyLoaded(int truck) const { return LocalLoadedTrucks.contains(truck); }
    bool IsTruckLoaded(int truck) const { return IsServerLoaded(truck) || IsLocallyLoaded(truck); }
    /// Returns what is loaded of the truck: this run's download first, then the copy that an earlier run stored.
    std::vector<const Azure::AzureTruckData*> dataOf(int truck) const;

    /// Truck 0 means truck 1. A file that doesn't parse deletes the stored copy.
    void LoadSingleTrucksFromServer(int truck);
    /// Forgets the loaded tuning. The stored copies stay.
    void ClearAllData();

    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;

private:
    class Tuning;

    void LoadLocallyStoredTrucks();
    void receive(int truck, const std::string& text);
    /// Changes the loaded tuning now, or when the running level has ended.
    void change(std::function<void()>);
    void applyChanges();

    std::map<int, Azure::AzureTruckData> ServerLoadedTrucks, LocalLoadedTrucks;
    std::map<std::tuple<int, int, int>, LevelTuning> levels_;  // a cache, by truck, level and sub-level
    Ref<const Mortal> runningLevel_;
    std::vector<std::function<void()>> changes_;
};

}  // namespace vantorel
