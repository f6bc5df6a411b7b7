// The registry of the mini-games, built-in and downloaded, and what the save holds about them.
#pragma once
#include <optional>
#include <vector>

#include "engagement/minigames/minigame_data.h"
#include "engine/base/signal.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<bool> IsMiniGameOff("minigames.IsMiniGameOff", true,
                                         "Hides the mini-games, and downloads none of their packs.");

struct MinigameSaveData {
    std::vector<int> unlockOrderPlayedForFree;
    bool haveNotification = false;
    int lastNotificationAtLevel = 0;  // the highest completed level when the dot was last cleared
    int lastPlayedMinigameUnlockOrder = 0;
    RECORD(MinigameSaveData, unlockOrderPlayedForFree, haveNotification, lastNotificationAtLevel,
           lastPlayedMinigameUnlockOrder)
};

/// Get it with state<MinigameDataHelper>(). Every setter saves.
class MinigameDataHelper {
public:
    static constexpr const char* MinigameFolder = "Minigame";
    static constexpr const char* MinigameDataSO = "MiniGameData_{0}";

    /// Reads the stored state, and forgets the downloaded mini-games. A missing or broken state becomes the default.
    void load();
    Signal<> MinigamePlayerprefLoaded;
    void SaveToStorage() const;

    // ---- the mini-games: first the built-in ones, then the downloaded ones in the order of their arrival
    static const std::vector<MinigameInfoScriptable>& allMinigameData();  // the built-in ones
    std::vector<MinigameInfoScriptable> GetAllMinigameInfo() const;
    int TotalMinigames() const { return int(allMinigameData().size() + serverMinigameData.size()); }
    std::optional<MinigameInfoScriptable> GetMinigameInfo(int index) const;
    std::optional<MinigameInfoScriptable> GetMinigameInfoByUnlockOrder(int unlockOrder) const;
    /// Here a downloaded mini-game wins over a built-in one with the same number.
    std::optional<MiniGameData> LoadMinigamePrefab(int unlockOrder) const;
    bool IsMinigameUnlockedAtLevel(int level) const;                    // at exactly this level
    void AddBundleMiniGames(const std::vector<MiniGameMetaDataInfo>&);  // skips the ids that it knows

    // ---- the stored state
    bool IsFreePlayAvalible(int unlockOrder) const;
    void PlayedMinigameForFree(int unlockOrder);
    int GetLastPlayedMinigame() const { return saveData.lastPlayedMinigameUnlockOrder; }
    void SetLastPlayedMinigame(int unlockOrder);
    bool NotificationValue() const { return saveData.haveNotification; }
    void SetNotificationStatus(bool);
    int LastNotificationShowLevel() const { return saveData.lastNotificationAtLevel; }
    void SetLastNotificationShowLevel(int level);

private:
    std::vector<MiniGameMetaDataInfo> serverMinigameData;
    MinigameSaveData saveData;
};

}  // namespace vantorel
