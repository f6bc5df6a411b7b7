/*
 * Keeps one JSON record of levels and one of upgrades per truck in SPrefs, with parsed copies in
 * two maps. Reading and saving both go through levelsOf and upgradesOf, which load a record when
 * it is first needed, add what the truck table has and the record lacks, and write it back. The
 * saving methods change the copy in the map and then store the whole record. LoadData empties the
 * maps, so pointers handed out before it are no longer valid.
 */
#include "core/progress/game_data_save.h"

#include <algorithm>

#include "core/diagnostics/crashlytics_initializer.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"

namespace vantorel {

namespace {

void store(GameDataSave::DataType type, int truck, const auto& record) {
    SPrefs::SetString(GameDataSave::keyOf(type, truck), toJson(record));
}

/// Keeps a copy of a record that cannot be parsed, so that the player can go on and the data can still be recovered.
template <class Record>
Record stored(GameDataSave::DataType type, int truck) {
    const std::string text = GameDataSave::GetLocalSavedData(type, truck);
    if (text.empty()) return {};
    try {
        return fromJson<Record>(text);
    } catch (const DataError& error) {
        const std::string key = GameDataSave::keyOf(type, truck);
        // The copy is written before the key is deleted, so the text is under one of the two keys
        // at every moment. With the key gone, the next read finds no text and starts an empty
        // record.
        SPrefs::SetString(key + "_Unreadable", text);
        SPrefs::DeleteKey(key);
        // The key is put before the message so that the report tells which truck's record failed.
        CrashlyticsInitializer::ReportCaughtException(DataError(key + ": " + error.what()));
        return {};
    }
}

int find(const auto& counts, const auto& key) {
    const auto found = counts.find(key);
    return found == counts.end() ? -1 : found->second;
}

}  // namespace

int highestLevelUnlocked() { return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked); }

int TruckData::GetLevelStatus(int level) const { return find(levelsInfo, level); }

int TruckData::GetTotalSubLevelsCompleted() const {
    int total = 0;
    for (const auto& [level, won] : levelsInfo) total += won;
    return total;
}

// Also true for a record without levels.
bool TruckData::AreAllLevelCompleted() const {
    return std::ranges::all_of(levelsInfo, [](const auto& level) { return level.second >= SubLevels; });
}

int UpgradeData::GetUpgradeStatus(const std::string& item) const { return find(upgradesInfo, item); }

bool UpgradeData::IsUpgradeUnlocked(const std::string& item) const {
    return std::ranges::find(unlockedUpgrades, item) != unlockedUpgrades.end();
}

void UpgradeData::AddUpgradeInUnlocked(const std::string& item) {
    if (!IsUpgradeUnlocked(item)) unlockedUpgrades.push_back(item);
}

GameDataSave::GameDataSave() {
    MyDB::installWhenFresh();
    MyDB::wasReset().listen(*this, [this] { LoadData(); });
    // Comes last, since loading already reads and writes SPrefs. It runs again at each reset.
    LoadData();
}

void GameDataSave::LoadData() {
    GameTrucksData.clear();
    GameUpgradesData.clear();
    const auto& table = service<TruckTable>();
    int reached = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    if (reached < 1 || reached > table.count()) {  // the save was damaged, and the map would offer no level
        // The truck is worked out from the highest level instead. With the default table, level 60
        // gives truck 3, which has levels 51 to 90. If no truck has the level, the result is 0:
        // nothing is written and no truck is loaded.
        reached = std::min(table.truckOf(highestLevelUnlocked()), table.count());
        if (reached > 0) SPrefs::SetInt(DBKeys::LastTruckUnlocked, reached);
    }
    for (int truck = 1; truck <= reached; truck++) {
        GetTruckData(truck);
        GetUpgradeData(truck);
    }
}

const TruckData* GameDataSave::GetTruckData(int truck) { return levelsOf(truck); }

// Reading can write: the first request for a truck stores its completed record. A std::map doesn't
// move its elements, so the pointer survives the loading of other trucks.
TruckData* GameDataSave::levelsOf(int truck) {
    const auto& table = service<TruckTable>();
    if (truck < 1 || truck > table.count()) return nullptr;
    if (const auto known = GameTrucksData.find(truck); known != GameTrucksData.end()) return &known->second;

    TruckData& data = GameTrucksData[truck] = stored<TruckData>(Level, truck);
    const auto [first, last] = table.levels(truck);
    // emplace leaves a level that is already in the record alone, so only missing levels start at
    // 0.
    for (int level = first; level <= last; level++) data.levelsInfo.emplace(level, 0);
    store(Level, truck, data);
    return &data;
}

const UpgradeData* GameDataSave::GetUpgradeData(int truck) { return upgradesOf(truck); }

UpgradeData* GameDataSave::upgradesOf(int truck) {
    const auto& table = service<TruckTable>();
    if (truck < 1 || truck > table.count()) return nullptr;
    if (const auto known = GameUpgradesData.find(truck); known != GameUpgradesData.end()) return &known->second;

    // Built outside the map, because an empty record must not be kept there. While the table lists
    // no items and none were saved, each call returns null and the next one tries again.
    auto data = stored<UpgradeData>(Upgrade, truck);
    for (const std::string& item : table.upgrades(truck)) data.AddNewItem(item);
    if (data.upgradesInfo.empty()) return nullptr;
    store(Upgrade, truck, data);
    return &(GameUpgradesData[truck] = std::move(data));
}

// Loads the records of all trucks, also of those not reached yet. The numbers stay within the
// table, so GetTruckData returns no null here.
int GameDataSave::GetTotalStars() {
    int total = 0;
    for (int truck = 1; truck <= service<TruckTable>().count(); truck++)
        total += GetTruckData(truck)->GetTotalSubLevelsCompleted();
    return total;
}

void GameDataSave::SaveLevel(int level) {
    const int truck = service<TruckTable>().truckOf(level);
    TruckData* data = levelsOf(truck);
    // truckOf assigns a level beyond the last to the last truck. Without the second check, the
    // line below would add that level to the record.
    if (!data || data->GetLevelStatus(level) < 0) return;
    int& won = data->levelsInfo[level];
    // A level won again stays at 3.
    won = std::min(won + 1, TruckData::SubLevels);
    store(Level, truck, *data);
}

void GameDataSave::forgetLevelsFrom(int level) {
    // Ends at the first number without a truck. With the default table, level 45 clears 45 to 50
    // in truck 2, then everything from truck 3 on.
    for (int truck = service<TruckTable>().truckOf(level); TruckData* data = levelsOf(truck); truck++) {
        for (auto& [each, won] : data->levelsInfo)
            if (each >= level) won = 0;
        store(Level, truck, *data);
    }
}

void GameDataSave::SaveItemUpgrade(int truck, const std::string& item) {
    UpgradeData* data = upgradesOf(truck);
    // An unknown item is ignored, as [] would create it.
    if (!data || data->GetUpgradeStatus(item) < 0) return;
    data->upgradesInfo[item]++;
    store(Upgrade, truck, *data);
}

void GameDataSave::SaveUnlockedItems(int truck, const std::vector<std::string>& items) {
    UpgradeData* data = upgradesOf(truck);
    if (!data) return;
    for (const std::string& item : items) data->AddUpgradeInUnlocked(item);
    store(Upgrade, truck, *data);
}

// Saved records are found by these names, so a changed prefix would leave existing progress
// unread.
std::string GameDataSave::keyOf(DataType type, int truck) {
    return (type == Level ? "TruckLevels_" : "TruckUpgrades_") + std::to_string(truck);
}

std::string GameDataSave::GetLocalSavedData(DataType type, int truck) { return SPrefs::GetString(keyOf(type, truck)); }

}  // namespace vantorel
