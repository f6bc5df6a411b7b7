// The player's progress in each truck: the levels won and the kitchen items upgraded.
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

/// The highest level that the player can play. Levels are numbered across all trucks.
int highestLevelUnlocked();

struct TruckData {
    static constexpr int SubLevels = 3;  // every level has this many sub-levels
    std::map<int, int> levelsInfo;       // the number of sub-levels won, by level
    RECORD(TruckData, levelsInfo)

    int GetLevelStatus(int level) const;  // sub-levels won; -1 when the level is not in this truck
    int GetTotalSubLevelsCompleted() const;
    bool AreAllLevelCompleted() const;
};

struct UpgradeData {
    std::map<std::string, int> upgradesInfo;    // the upgrade level of each item, from 0
    std::vector<std::string> unlockedUpgrades;  // items that the player has seen being unlocked
    RECORD(UpgradeData, upgradesInfo, unlockedUpgrades)

    void AddNewItem(const std::string& item, int level = 0) { upgradesInfo.emplace(item, level); }
    int GetUpgradeStatus(const std::string& item) const;  // -1 when the truck has no such item
    bool IsUpgradeUnlocked(const std::string& item) const;
    void AddUpgradeInUnlocked(const std::string& item);  // ignores an item that is already listed
};

/// Use state<GameDataSave>(). It loads a truck's records on first use and saves every change.
class GameDataSave : public Mortal {
public:
    GameDataSave();

    /// Returns null for a truck that doesn't exist. The pointer is valid until the records are reloaded.
    const TruckData* GetTruckData(int truck);
    /// Also returns null while the truck's content is not on the device.
    const UpgradeData* GetUpgradeData(int truck);
    int GetTotalStars();  // the sub-levels won in all trucks

    void SaveLevel(int level);         // records one more won sub-level
    void forgetLevelsFrom(int level);  // takes back what was won in this level and in all later ones
    void SaveItemUpgrade(int truck, const std::string& item);
    void SaveUnlockedItems(int truck, const std::vector<std::string>& items);

    // ---- the serialised records, which the cloud save copies to other devices
    enum DataType { Level, Upgrade };
    static std::string keyOf(DataType, int truck);
    static std::string GetLocalSavedData(DataType, int truck);
    /// Reloads the records of the trucks reached so far. Call it after changing the serialised records.
    void LoadData();

private:
    TruckData* levelsOf(int truck);
    UpgradeData* upgradesOf(int truck);
    std::map<int, TruckData> GameTrucksData;
    std::map<int, UpgradeData> GameUpgradesData;
};

}  // namespace vantorel
