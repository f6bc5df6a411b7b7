// What the player has reached in each truck: levels won and kitchen items upgraded.
//
//     state<GameDataSave>().SaveLevel(level);
//     if (const TruckData* truck = state<GameDataSave>().GetTruckData(2)) show(truck->GetTotalSubLevelsCompleted());
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// The newest level that can be played. Levels count over all trucks.
int HighestLevelUnlocked();

struct TruckData {
    static constexpr int SubLevels = 3;  // each level is won so many times, each time as another one
    std::map<int, int> levelsInfo;       // won sub-levels by level
    RECORD(TruckData, levelsInfo)

    int GetLevelStatus(int level) const;  // -1: not of this truck
    int GetTotalSubLevelsCompleted() const;
    bool AreAllLevelCompleted() const;
};

struct UpgradeData {
    std::map<std::string, int> upgradesInfo;    // level by item, from 0
    std::vector<std::string> unlockedUpgrades;  // items whose unlocking the player has seen
    RECORD(UpgradeData, upgradesInfo, unlockedUpgrades)

    void AddNewItem(const std::string& item, int level = 0) { upgradesInfo.emplace(item, level); }
    int GetUpgradeStatus(const std::string& item) const;  // -1: the truck has no such item
    bool IsUpgradeUnlocked(const std::string& item) const;
    void AddUpgradeInUnlocked(const std::string& item);  // once
};

/// state<GameDataSave>(). Records are read from the save when somebody asks for them, and every change is stored.
class GameDataSave : public Mortal {
public:
    GameDataSave();

    /// None for a truck that doesn't exist. What they point to lives until the records are loaded anew.
    const TruckData* GetTruckData(int truck);
    /// Also none while the truck's content isn't on the device.
    const UpgradeData* GetUpgradeData(int truck);
    int GetTotalStars();  // won sub-levels of all trucks

    void SaveLevel(int level);  // one more of its sub-levels is won
    void SaveItemUpgrade(int truck, const std::string& item);
    void SaveUnlockedItems(int truck, const std::vector<std::string>& items);

    // ---- the stored texts, which the cloud save takes to other devices
    enum DataType { Level, Upgrade };
    static std::string KeyOf(DataType, int truck);
    static std::string GetLocalSavedData(DataType, int truck);
    /// They were changed behind our back: makes the records of the trucks reached so far anew.
    void LoadData();

private:
    TruckData* levelsOf(int truck);
    UpgradeData* upgradesOf(int truck);
    std::map<int, TruckData> GameTrucksData;
    std::map<int, UpgradeData> GameUpgradesData;
};

}  // namespace vantorel
