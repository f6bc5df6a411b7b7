// Downloads a flat list of level targets for each truck. The game uses it only to move a level's key to another
// sub-level, and only while the setting "content.levelTargets" is on. See docs/tuning.md.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/scene/component.h"
#include "engine/scene/setting.h"
#include "leveldata/tuning/truck_json_file.h"

namespace vantorel {

inline const Setting<bool> LevelTargetsDownload("content.levelTargets", false,
                                                "Downloads each truck's level targets, which can move the keys.");

class TargetRemoteConfig : public Component {
    COMPONENT(TargetRemoteConfig)

    static inline Ref<TargetRemoteConfig> instance;
    static constexpr TruckJsonFile file{"_Target.json", "_Target"};

    /// Loads the truck's rows if the setting is on. Selecting a truck calls it.
    static void Raise_OnEventDataUpdate(int truck);
    /// Truck 0 means truck 1. It reads the stored copy while the content server is unreachable.
    void LoadSingleTrucksFromServer(int truck);
    bool IsTruckLoaded(int truck) const { return LoadedTrucks.contains(truck); }
    void ClearAllData();

    /// Returns the sub-level, from 1, to which the loaded rows give the level's key.
    static std::optional<int> keySubLevel(int level);

    void onWake() override;

private:
    void parse(int truck, const std::string& text);

    std::set<int> LoadedTrucks;
    std::map<int, int> gameKeys;  // the sub-level, from 1, for each level
};

}  // namespace vantorel
