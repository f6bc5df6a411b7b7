/*
 * Joins the built-in mini-games with those from downloaded packs, and keeps the player's state for
 * them as one JSON text in the save. The downloaded ones are held only in memory:
 * AddBundleMiniGames adds them and load empties them. Each change of the state writes the whole
 * record back.
 */
#include "engagement/minigames/minigame_data_helper.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_keys.h"
#include "engine/assets/asset_search.h"
#include "engine/assets/resource.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

struct BuiltInMinigames {
    std::vector<MinigameInfoScriptable> allMinigameData;
    RECORD(BuiltInMinigames, allMinigameData)
};

// Gives nothing both for an absent state and for one that can't be parsed, but only the second is
// logged.
std::optional<MinigameSaveData> storedState() {
    const std::string json = SPrefs::GetString(MinigameKeys::MinigameSavePlayerpref);
    if (json.empty()) return {};
    try {
        return fromJson<MinigameSaveData>(json);
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage(std::string("The state of the mini-games is broken: ") + error.what());
        return {};
    }
}

}  // namespace

void MinigameDataHelper::load() {
    serverMinigameData.clear();
    const std::optional<MinigameSaveData> stored = storedState();
    saveData = stored.value_or(MinigameSaveData{});
    // Writes the default at once, so a broken text is replaced and does not raise the same error
    // at the next load.
    if (!stored) SaveToStorage();
    // Comes last, because listeners such as MinigameController read the state straight away.
    MinigamePlayerprefLoaded.raise();
}

void MinigameDataHelper::SaveToStorage() const {
    SPrefs::SetString(MinigameKeys::MinigameSavePlayerpref, toJson(saveData));
}

// ---- the mini-games

const std::vector<MinigameInfoScriptable>& MinigameDataHelper::allMinigameData() {
    return resource<BuiltInMinigames>("Minigame/BuiltIn").allMinigameData;
}

std::vector<MinigameInfoScriptable> MinigameDataHelper::GetAllMinigameInfo() const {
    std::vector<MinigameInfoScriptable> all = allMinigameData();
    for (const MiniGameMetaDataInfo& downloaded : serverMinigameData)
        all.push_back(downloaded.MiniGameRewardScriptable);
    return all;
}

std::optional<MinigameInfoScriptable> MinigameDataHelper::GetMinigameInfo(int index) const {
    // TotalMinigames counts the same two lists that GetAllMinigameInfo joins, so an index that
    // passes here fits the joined list.
    if (index < 0 || index >= TotalMinigames()) return {};
    return GetAllMinigameInfo()[size_t(index)];
}

// The built-in mini-games come first in the list, so here they win over a downloaded one with the
// same number, the reverse of LoadMinigamePrefab.
std::optional<MinigameInfoScriptable> MinigameDataHelper::GetMinigameInfoByUnlockOrder(int unlockOrder) const {
    for (const MinigameInfoScriptable& info : GetAllMinigameInfo())
        if (info.unlockOrder == unlockOrder) return info;
    return {};
}

std::optional<MiniGameData> MinigameDataHelper::LoadMinigamePrefab(int unlockOrder) const {
    for (const MiniGameMetaDataInfo& downloaded : serverMinigameData)
        if (downloaded.MiniGameRewardScriptable.unlockOrder == unlockOrder) return downloaded.miniGameData;
    // For number 3 the name is "Minigame/MiniGameData_3", and the file looked for is
    // "data/Minigame/MiniGameData_3.json".
    const std::string name = MinigameFolder + ("/" + filledIn(MinigameDataSO, {std::to_string(unlockOrder)}));
    if (!state<AssetSearch>().has("data/" + name + ".json")) return {};
    return resource<MiniGameData>(name);
}

bool MinigameDataHelper::IsMinigameUnlockedAtLevel(int level) const {
    return std::ranges::count(GetAllMinigameInfo(), level, &MinigameInfoScriptable::unlockAtLevel) > 0;
}

void MinigameDataHelper::AddBundleMiniGames(const std::vector<MiniGameMetaDataInfo>& infos) {
    // Each id is checked against the growing list, so a repeat within one pack is skipped too, and
    // the first entry stays.
    for (const MiniGameMetaDataInfo& info : infos)
        if (std::ranges::count(serverMinigameData, info.MiniGameID, &MiniGameMetaDataInfo::MiniGameID) == 0)
            serverMinigameData.push_back(info);
}

// ---- the stored state

bool MinigameDataHelper::IsFreePlayAvalible(int unlockOrder) const {
    return std::ranges::count(saveData.unlockOrderPlayedForFree, unlockOrder) == 0;
}

void MinigameDataHelper::PlayedMinigameForFree(int unlockOrder) {
    // Keeps each number in the list once, and spares a save that would change nothing.
    if (!IsFreePlayAvalible(unlockOrder)) return;
    saveData.unlockOrderPlayedForFree.push_back(unlockOrder);
    SaveToStorage();
}

void MinigameDataHelper::SetLastPlayedMinigame(int unlockOrder) {
    saveData.lastPlayedMinigameUnlockOrder = unlockOrder;
    SaveToStorage();
}

void MinigameDataHelper::SetNotificationStatus(bool shown) {
    saveData.haveNotification = shown;
    SaveToStorage();
}

void MinigameDataHelper::SetLastNotificationShowLevel(int level) {
    saveData.lastNotificationAtLevel = level;
    SaveToStorage();
}

}  // namespace vantorel
